// The type of a content: a name such as "text/plain", and parameters. As text it is spelled as it came.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(MimeContentType, mimeContentType, mime, MIME_CONTENT_TYPE);
New<MimeContentType> mimeContentTypeCreateCstr(const char* text, int64_t length);  // of a text that must be valid
New<PbString> mimeContentTypeName(MimeContentType* contentType);                   // in lower case, without parameters
}
