#include "mime/mime_options.h"

struct MimeOptions : pb::Object<MimeOptions, mime___sort_MIME_OPTIONS> {};
PB_DEFINE_TYPE(MimeOptions, mimeOptions, mime, MIME_OPTIONS)

New<MimeOptions> mimeOptionsCreate() { return pb::make<MimeOptions>(); }
