// The options argument of the coding functions. It has no settings, but must not be null. Any thread may use it.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(MimeOptions, mimeOptions, mime, MIME_OPTIONS);
New<MimeOptions> mimeOptionsCreate();
}
