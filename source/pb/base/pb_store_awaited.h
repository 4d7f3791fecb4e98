// The functions of JSON that are still to come.
#pragma once
#include "pb/runtime/pb_object.h"
struct PbBuffer;
struct PbLocation;
struct PbMessage;
struct PbStore;
extern "C" {
PB_TYPE(PbJsonValue, pbJsonValue, pb, PB_JSON_VALUE);
PB_TYPE(PbJsonOptions, pbJsonOptions, pb, PB_JSON_OPTIONS);
PB_TYPE(PbJsonDecodeError, pbJsonDecodeError, pb, PB_JSON_DECODE_ERROR);
PB_TYPE(PbJsonDecodeResult, pbJsonDecodeResult, pb, PB_JSON_DECODE_RESULT);
constexpr int64_t PB_JSON_FLAG_DECODE_LOCATIONS = 1;
New<PbLocation> pbJsonDecodeErrorLocation(PbJsonDecodeError* err);
New<PbMessage> pbJsonDecodeErrorToMessage(PbJsonDecodeError* err);
New<PbJsonValue> pbJsonDecodeResultValue(PbJsonDecodeResult* res);
New<PbJsonDecodeError> pbJsonDecodeResultError(PbJsonDecodeResult* res);
int pbJsonValueIsObject(PbJsonValue* value);
int pbJsonValueIsArray(PbJsonValue* value);
New<PbLocation> pbJsonValueLocation(PbJsonValue* value);
[[gnu::weak]] New<PbJsonOptions> pbJsonOptionsCreate();
void pbJsonOptionsSetFlags(PbJsonOptions** opt, int64_t flags);
New<PbJsonDecodeResult> pbJsonDecodeWithOptions(PbBuffer* buf, PbJsonOptions* opt, PbLocation* location);
New<PbJsonValue> pbJsonConvertFromStore(PbStore* store);
New<PbStore> pbJsonConvertToStore(PbJsonValue* value);
New<PbBuffer> pbJsonEncode(PbJsonValue* val);
}
