// Messages that are derived from other messages: ACK, CANCEL and responses.
//
// Any thread may call. The messages passed in are only read, and the result is never null. A header that the source
// lacks, or a Via or CSeq that can't be read, is missing from the result. A null argument ends the process, and so does
// a status code outside 100 to 999. Ack, Cancel and ResponseWithReason also end it on a message of the wrong kind.
#pragma once
#include "pb/object/pb_object.h"

struct SipbnReason;
struct SipsnMessage;

extern "C" {
// Both have the request's Request-URI, Call-ID, From, Route and Max-Forwards, its top Via and the number of its CSeq.
// To is the response's in an ACK and the request's in a CANCEL.
New<SipsnMessage> sipbnConstructAck(SipsnMessage* request, SipsnMessage* response);
New<SipsnMessage> sipbnConstructCancel(SipsnMessage* request);

// A response has all lines of the request's Call-ID, CSeq, From, To, Via, Route and Record-Route, which are not
// decoded. The caller adds the tag to To. A phrase must pass sipsnReasonPhraseOk; without one, the code's standard
// phrase serves.
New<SipsnMessage> sipbnConstructResponse(SipsnMessage* request, int64_t sc);
New<SipsnMessage> sipbnConstructResponseWithReasonPhrase(SipsnMessage* request, int64_t sc, PbString* reasonPhrase);
New<SipsnMessage> sipbnConstructResponseWithReasonPhraseCstr(SipsnMessage* request, int64_t sc,
                                                             const char* reasonPhrase, int64_t length);
New<SipsnMessage> sipbnConstructResponseWithReasonPhraseWcstr(SipsnMessage* request, int64_t sc,
                                                              const wchar_t* reasonPhrase, int64_t length);

// A response as above, completed by sipbnReasonEncodeToResponseMessage.
New<SipsnMessage> sipbnConstructResponseWithReason(SipsnMessage* request, SipbnReason* reason,
                                                   int64_t fallbackStatusCode);
}
