// Writes JSON.
#pragma once
#include "pb/json/pb_json_options.h"
#include "pb/json/pb_json_value.h"

struct PbBuffer;

extern "C" {
New<PbString> pbJsonEncodeToString(PbJsonValue* val);
New<PbString> pbJsonEncodeToStringWithFlags(PbJsonValue* val, int64_t flags);
New<PbString> pbJsonEncodeToStringWithOptions(PbJsonValue* val, PbJsonOptions* opt);
New<PbBuffer> pbJsonEncode(PbJsonValue* val);
New<PbBuffer> pbJsonEncodeWithFlags(PbJsonValue* val, int64_t flags);
// Null when the charset has no place for a character and its flags make that an error.
New<PbBuffer> pbJsonTryEncodeWithOptions(PbJsonValue* val, PbJsonOptions* opt);
}
