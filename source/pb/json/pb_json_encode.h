// Writes values as JSON text. Any thread may call. A null value or null options end the process.
//
// By default each member stands on a line of its own, indented with tabs, and the text ends with a line feed. The flags
// are PB_JSON_FLAG_ENCODE_* bits. Only quotes, backslashes and code points below U+0020 are escaped.
#pragma once
#include "pb/json/pb_json_options.h"
#include "pb/json/pb_json_value.h"

struct PbBuffer;

extern "C" {
// These never return null. The buffers hold UTF-8.
New<PbString> pbJsonEncodeToString(PbJsonValue* val);
New<PbString> pbJsonEncodeToStringWithFlags(PbJsonValue* val, int64_t flags);
New<PbString> pbJsonEncodeToStringWithOptions(PbJsonValue* val, PbJsonOptions* opt);
New<PbBuffer> pbJsonEncode(PbJsonValue* val);
New<PbBuffer> pbJsonEncodeWithFlags(PbJsonValue* val, int64_t flags);

// Encodes in the charset of the options. Returns null if that lacks one of the characters and the charset flags make
// this an error.
New<PbBuffer> pbJsonTryEncodeWithOptions(PbJsonValue* val, PbJsonOptions* opt);
}
