// Many entities in one body, divided by lines with the boundary that the content type names. Any thread may call.
#pragma once
#include "mime/mime_content_type.h"
#include "mime/mime_options.h"

struct PbBuffer;
struct PbVector;

extern "C" {
// Returns a vector of 1 to 1000 entities. A part without a content type is "text/plain", and without a closing line the
// last part reaches to the end. The result is null if the content type names no boundary, there is no part or there are
// too many, or a header is malformed. The content type is not changed.
New<PbVector> mimeMultipartTryUnpack(Ref<MimeContentType>* contentType, PbBuffer* content, MimeOptions* options);

// Gives the content type a new random boundary and returns the body. Returns null for an empty vector. One that holds
// anything but entities ends the process.
New<PbBuffer> mimeMultipartTryPack(Ref<MimeContentType>* contentType, PbVector* entities, MimeOptions* options);
}
