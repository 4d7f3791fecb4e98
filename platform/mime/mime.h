// Module mime: typed content, alone or as the parts of a multipart body (RFC 2045 and 2046).
//
// Its types are values: any thread may read them, and a function that changes one makes a copy first if others hold it
// too. A pointer argument must not be null unless a comment allows it.
#pragma once
#include "mime/mime_coding.h"
#include "mime/mime_content_id.h"
#include "mime/mime_content_type.h"
#include "mime/mime_entity.h"
#include "mime/mime_module.h"
#include "mime/mime_multipart.h"
#include "mime/mime_options.h"
