// Many entities in one body, divided by lines with the boundary that the content type names.
#pragma once
#include "mime/mime_content_type.h"
#include "mime/mime_options.h"

struct PbBuffer;
struct PbVector;

extern "C" {
// A vector of entities. Null when there is none, when a header is malformed, or when the end is missing.
New<PbVector> mimeMultipartTryUnpack(MimeContentType** contentType, PbBuffer* content, MimeOptions* options);

// Gives the content type a new boundary. Null when there is no entity.
New<PbBuffer> mimeMultipartTryPack(MimeContentType** contentType, PbVector* entities, MimeOptions* options);
}
