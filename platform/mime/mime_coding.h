// Converts between a content and the entity that carries it. Any thread may call.
#pragma once
#include "mime/mime_content_type.h"
#include "mime/mime_entity.h"
#include "mime/mime_options.h"

extern "C" {
// Undoes the transfer encoding (7bit, 8bit, binary, base64 or quoted-printable). The three results must be null or
// references of the caller, which are released. Each is null afterwards if the entity lacks it; all are null without a
// content type, and an invalid Content-ID counts as missing. Returns false if the content type or the body is malformed
// or the encoding unknown. The type and the identifier may be set even then.
int mimeDecode(MimeEntity* entity, MimeOptions* options, Ref<PbBuffer>* content, Ref<MimeContentType>* contentType,
               Ref<PbString>* contentId);

// Leaves the bytes as they are, because SIP carries any. They are labelled "binary" if one is 0 or above 127. contentId
// may be null; one that mimeContentIdOk refuses ends the process.
New<MimeEntity> mimeEncode(MimeOptions* options, PbBuffer* content, MimeContentType* contentType, PbString* contentId);
}
