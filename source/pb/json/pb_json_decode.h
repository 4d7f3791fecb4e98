// Reads JSON. The location, which may be null, is that of the text; errors and values have one of their own only when
// the options ask for it.
#pragma once
#include "pb/json/pb_json_decode_error.h"
#include "pb/json/pb_json_options.h"
#include "pb/json/pb_json_value.h"

struct PbBuffer;

extern "C" {
PB_TYPE(PbJsonDecodeResult, pbJsonDecodeResult, pb, PB_JSON_DECODE_RESULT);  // a value or an error
New<PbJsonDecodeResult> pbJsonDecodeResultCreateSuccess(PbJsonValue* value);
New<PbJsonDecodeResult> pbJsonDecodeResultCreateError(PbJsonDecodeError* err);
int pbJsonDecodeResultIsSuccess(PbJsonDecodeResult* res);
int pbJsonDecodeResultIsError(PbJsonDecodeResult* res);
New<PbJsonValue> pbJsonDecodeResultValue(PbJsonDecodeResult* res);
int pbJsonDecodeResultHasValue(PbJsonDecodeResult* res);
New<PbJsonDecodeError> pbJsonDecodeResultError(PbJsonDecodeResult* res);
int pbJsonDecodeResultHasError(PbJsonDecodeResult* res);

New<PbJsonDecodeResult> pbJsonDecode(PbBuffer* buf, PbLocation* location);
New<PbJsonDecodeResult> pbJsonDecodeWithOptions(PbBuffer* buf, PbJsonOptions* opt, PbLocation* location);
New<PbJsonDecodeResult> pbJsonDecodeString(PbString* pbs, PbLocation* location);
New<PbJsonDecodeResult> pbJsonDecodeStringWithOptions(PbString* pbs, PbJsonOptions* opt, PbLocation* location);
}
