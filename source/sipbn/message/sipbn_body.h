// The body of a SIP message as a list of parts.
//
// A value: any thread may read it, and a setter first copies a body that others hold too. A null argument ends the
// process, unless it is called optional. A body is equal only to itself.
#pragma once
#include "sipbn/message/sipbn_body_part.h"

struct MimeOptions;
struct PbVector;
struct SipbnReason;
struct SipsnMessage;

extern "C" {
PB_TYPE(SipbnBody, sipbnBody, sipbn, SIPBN_BODY);
New<SipbnBody> sipbnBodyCreate();
New<SipbnBody> sipbnBodyCreateFrom(SipbnBody* source);

// An index outside the list ends the process, and so does a vector with objects of another sort. Insert also takes the
// length as an index; Set takes -1 to prepend and the length to append.
int64_t sipbnBodyPartsLength(SipbnBody* body);
New<SipbnBodyPart> sipbnBodyPartAt(SipbnBody* body, int64_t index);
void sipbnBodySetPartAt(Ref<SipbnBody>* body, int64_t index, SipbnBodyPart* part);
void sipbnBodyDelPartAt(Ref<SipbnBody>* body, int64_t index);
void sipbnBodyPrependPart(Ref<SipbnBody>* body, SipbnBodyPart* part);
void sipbnBodyAppendPart(Ref<SipbnBody>* body, SipbnBodyPart* part);
void sipbnBodyInsertPart(Ref<SipbnBody>* body, int64_t index, SipbnBodyPart* part);
void sipbnBodyPartsClear(Ref<SipbnBody>* body);
New<PbVector> sipbnBodyPartsVector(SipbnBody* body);
void sipbnBodySetPartVector(Ref<SipbnBody>* body, PbVector* vec);

// Undoes transfer encodings and unpacks a multipart body, one level deep. Content without a type gives no part. Null
// for a malformed body; the reason is then 400 for a request and 500 for a response, and otherwise null. What the
// caller's reference held before is released.
New<SipbnBody> sipbnBodyTryDecodeFromMessage(SipsnMessage* msg, MimeOptions* optionalOptions,
                                             Ref<SipbnReason>* optionalReason);

// Replaces the message's body and Content-Type, and removes the old body's Content-Transfer-Encoding and Content-ID. A
// single part without a Content-ID is the body itself; anything more is packed as "multipart/mixed". False, with the
// message unchanged, when two parts have the same Content-ID.
int sipbnBodyTryEncodeToMessage(SipbnBody* body, Ref<SipsnMessage>* msg, MimeOptions* optionalOptions);
}
