#include "mime/mime_module.h"

PB_MODULE(mime, "MIME Entities", "0.0", "pb rfc", "");
