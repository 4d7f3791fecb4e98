#include "sipbn/message/sipbn_body_part.h"
#include "mime/mime_content_id.h"
#include "pb/object/pb_record.h"

struct SipbnBodyPart : pb::Object<SipbnBodyPart, sipbn___sort_SIPBN_BODY_PART> {
    Ref<MimeContentType> contentType;
    Ref<PbBuffer> content;
    Ref<PbString> contentId;
};

PB_DEFINE_TYPE(SipbnBodyPart, sipbnBodyPart, sipbn, SIPBN_BODY_PART);

New<SipbnBodyPart> sipbnBodyPartCreate(MimeContentType* contentType, PbBuffer* content) {
    Ref<SipbnBodyPart> part = pb::make<SipbnBodyPart>();
    sipbnBodyPartSetContentType(&part, contentType);
    sipbnBodyPartSetContent(&part, content);
    return part;
}

New<SipbnBodyPart> sipbnBodyPartCreateFrom(SipbnBodyPart* source) {
    PB_CHECK( source );
    return pb::make<SipbnBodyPart>(*source);
}

PB_FIELD(sipbnBodyPart, part, ContentType, contentType, contentType, contentType);
PB_FIELD(sipbnBodyPart, part, Content, content, content, content);
PB_OPTIONAL(sipbnBodyPart, part, ContentId, contentId, contentId, mimeContentIdOk( contentId ));

void sipbnBodyPartSetContentIdRandom(Ref<SipbnBodyPart>* part) { PB_EDIT( part ).contentId = mimeContentIdGenerate(); }
