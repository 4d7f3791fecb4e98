// What callers pass on to the coding functions. No option is known yet.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(MimeOptions, mimeOptions, mime, MIME_OPTIONS);
New<MimeOptions> mimeOptionsCreate();
}
