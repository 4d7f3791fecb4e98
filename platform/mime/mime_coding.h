// The way between a content and the entity that carries it.
#pragma once
#include "mime/mime_content_type.h"
#include "mime/mime_entity.h"
#include "mime/mime_options.h"

extern "C" {
// False for what can't be read. Without a content type there is no content. A Content-ID that is not valid is dropped.
int mimeDecode(MimeEntity* entity, MimeOptions* options, PbBuffer** content, MimeContentType** contentType,
               PbString** contentId);

// The content stays as it is: SIP carries any bytes.
New<MimeEntity> mimeEncode(MimeOptions* options, PbBuffer* content, MimeContentType* contentType, PbString* contentId);
}
