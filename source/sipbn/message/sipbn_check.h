// Whether a request can be served (RFC 3261, 8.2.2.3). Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnHeaderSupported;
struct SipsnMessage;

extern "C" {
// Null when the request requires nothing but supported extensions. Otherwise the response to send: 420 with the other
// option tags in an Unsupported header, or 400 when the Require header is malformed. A null Supported header stands for
// a caller that supports no extension.
New<SipsnMessage> sipbnCheckRequireHeader(SipsnMessage* request, SipsnHeaderSupported* optionalSupported);
}
