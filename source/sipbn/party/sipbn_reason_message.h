// Reasons into messages and out of them, by the Reason header (RFC 3326) and a response's status line and Contact.
//
// Any thread may call. Encoding replaces the message's Reason header, by nothing if there is nothing to say. Decoding
// never gives null: it skips entries that it can't read, and of two entries of one protocol it takes the later. An
// entry without text gives a deleted text, not the standard one. A message of the wrong kind ends the process.
#pragma once
#include "sipbn/party/sipbn_reason.h"

struct SipsnMessage;

extern "C" {
// Any request but CANCEL.
void sipbnReasonEncodeToRequestMessage(SipbnReason* reason, Ref<SipsnMessage>* request);
New<SipbnReason> sipbnReasonDecodeFromRequestMessage(SipsnMessage* request);

// In a CANCEL, cause 200 means "completed elsewhere" and may name the party that answered. It is no status code there,
// and the status code 200 is not written.
void sipbnReasonEncodeToCancelMessage(SipbnReason* reason, Ref<SipsnMessage>* cancel);
New<SipbnReason> sipbnReasonDecodeFromCancelMessage(SipsnMessage* cancel);

// Encoding also sets the status line, to the fallback when the reason has no status code. For 3xx it replaces the
// Contact header by the redirection address, or by nothing. Decoding takes code and phrase from the status line,
// whatever the Reason header says, and for 3xx the first Contact.
void sipbnReasonEncodeToResponseMessage(SipbnReason* reason, Ref<SipsnMessage>* response, int64_t fallbackStatusCode);
New<SipbnReason> sipbnReasonDecodeFromResponseMessage(SipsnMessage* response);
}
