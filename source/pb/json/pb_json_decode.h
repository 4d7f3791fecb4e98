// Reads JSON text into values. Any thread may call. No text ends the process: what cannot be read gives a result with
// an error. A null buffer, string, options or result does end it.
#pragma once
#include "pb/json/pb_json_decode_error.h"
#include "pb/json/pb_json_options.h"
#include "pb/json/pb_json_value.h"

struct PbBuffer;

extern "C" {
// A result holds either a value or an error, and the getter of the other returns null. It never changes.
PB_TYPE(PbJsonDecodeResult, pbJsonDecodeResult, pb, PB_JSON_DECODE_RESULT);
New<PbJsonDecodeResult> pbJsonDecodeResultCreateSuccess(PbJsonValue* value);
New<PbJsonDecodeResult> pbJsonDecodeResultCreateError(PbJsonDecodeError* err);
int pbJsonDecodeResultIsSuccess(PbJsonDecodeResult* res);
int pbJsonDecodeResultIsError(PbJsonDecodeResult* res);
New<PbJsonValue> pbJsonDecodeResultValue(PbJsonDecodeResult* res);
int pbJsonDecodeResultHasValue(PbJsonDecodeResult* res);
New<PbJsonDecodeError> pbJsonDecodeResultError(PbJsonDecodeResult* res);
int pbJsonDecodeResultHasError(PbJsonDecodeResult* res);

// These never return null. The text must be exactly one value, and no object in it may have a name twice. Without
// options the defaults of pb_json_options.h apply; the charset options concern only buffers.
//
// The location says where the text begins, and may be null. Values and errors get a location only with
// PB_JSON_FLAG_DECODE_LOCATIONS, except that a charset error always carries the one that was passed.
New<PbJsonDecodeResult> pbJsonDecode(PbBuffer* buf, PbLocation* location);
New<PbJsonDecodeResult> pbJsonDecodeWithOptions(PbBuffer* buf, PbJsonOptions* opt, PbLocation* location);
New<PbJsonDecodeResult> pbJsonDecodeString(PbString* pbs, PbLocation* location);
New<PbJsonDecodeResult> pbJsonDecodeStringWithOptions(PbString* pbs, PbJsonOptions* opt, PbLocation* location);
}
