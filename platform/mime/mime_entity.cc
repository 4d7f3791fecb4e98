#include "mime/mime_entity.h"
#include "pb/object/pb_record.h"

struct MimeEntity : pb::Object<MimeEntity, mime___sort_MIME_ENTITY> {
    Ref<PbBuffer> body;
    Ref<PbString> contentType;
    Ref<PbString> encoding;
    Ref<PbString> contentId;
};
PB_DEFINE_TYPE(MimeEntity, mimeEntity, mime, MIME_ENTITY)

New<MimeEntity> mimeEntityCreate() { return pb::make<MimeEntity>(); }

PB_FIELD(mimeEntity, entity, Body, body, body, body);
PB_HAS(mimeEntity, entity, Body, body);
PB_FIELD(mimeEntity, entity, ContentType, contentType, contentType, contentType);
PB_HAS(mimeEntity, entity, ContentType, contentType);
PB_FIELD(mimeEntity, entity, ContentTransferEncoding, encoding, encoding, encoding);
PB_HAS(mimeEntity, entity, ContentTransferEncoding, encoding);
PB_FIELD(mimeEntity, entity, ContentId, contentId, contentId, contentId);
PB_HAS(mimeEntity, entity, ContentId, contentId);
