// The type of a content: a name such as "text/plain", and parameters. mimeContentTypeToString spells it as it was
// written. It is a value, which any thread may read.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(MimeContentType, mimeContentType, mime, MIME_CONTENT_TYPE);

// A malformed text ends the process, so this is not for outside input: mimeDecode reads that.
New<MimeContentType> mimeContentTypeCreateCstr(const char* text, int64_t length);

// Type and subtype in lower case, without parameters.
New<PbString> mimeContentTypeName(MimeContentType* contentType);
}
