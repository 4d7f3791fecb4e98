// How the host answers: without state (RFC 3261, 8.2.7), and with success only to OPTIONS. Any thread may call.
#pragma once
#include "sipsn/sipsn.h"

// Null for a message that gets no answer: a response, an ACK or a CANCEL.
New<SipsnMessage> answerTo(SipsnMessage* message);
