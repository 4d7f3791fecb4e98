// One part of a message's body: its type, its plain bytes, and an optional Content-ID by which headers refer to it.
//
// A value: any thread may read it, and a setter first copies a part that others hold too. A null argument ends the
// process. A part is equal only to itself.
#pragma once
#include "pb/object/pb_object.h"

struct MimeContentType;
struct PbBuffer;

extern "C" {
PB_TYPE(SipbnBodyPart, sipbnBodyPart, sipbn, SIPBN_BODY_PART);
New<SipbnBodyPart> sipbnBodyPartCreate(MimeContentType* contentType, PbBuffer* content);
New<SipbnBodyPart> sipbnBodyPartCreateFrom(SipbnBodyPart* source);

New<MimeContentType> sipbnBodyPartContentType(SipbnBodyPart* part);
void sipbnBodyPartSetContentType(Ref<SipbnBodyPart>* part, MimeContentType* contentType);
New<PbBuffer> sipbnBodyPartContent(SipbnBodyPart* part);
void sipbnBodyPartSetContent(Ref<SipbnBodyPart>* part, PbBuffer* content);

// Without the "<>" around it; null when absent. One that fails mimeContentIdOk ends the process.
New<PbString> sipbnBodyPartContentId(SipbnBodyPart* part);
int sipbnBodyPartHasContentId(SipbnBodyPart* part);
void sipbnBodyPartSetContentId(Ref<SipbnBodyPart>* part, PbString* contentId);
void sipbnBodyPartSetContentIdRandom(Ref<SipbnBodyPart>* part);
void sipbnBodyPartDelContentId(Ref<SipbnBodyPart>* part);
}
