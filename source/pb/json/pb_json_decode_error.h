// Why, and where, a text is no JSON.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_JSON_DECODE_ERROR_CODE_CHARSET,
    PB_JSON_DECODE_ERROR_CODE_TRAILING,
    PB_JSON_DECODE_ERROR_CODE_END,
    PB_JSON_DECODE_ERROR_CODE_TOKEN,
    PB_JSON_DECODE_ERROR_CODE_UNEXPECTED,
    PB_JSON_DECODE_ERROR_CODE_DUPLICATE,
    PB_JSON_DECODE_ERROR_CODE_ESCAPE,
    PB_JSON_DECODE_ERROR_CODE_DEPTH
};

constexpr bool PB_JSON_DECODE_ERROR_CODE_OK(int64_t code) {
    return code >= 0 && code <= PB_JSON_DECODE_ERROR_CODE_DEPTH;
}

struct PbLocation;
struct PbMessage;
struct PbParserLocationMap;

extern "C" {
void pb___JsonDecodeErrorCodeStartup();
void pb___JsonDecodeErrorCodeShutdown();
int64_t pbJsonDecodeErrorCodeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbJsonDecodeErrorCodeToString(int64_t ec);
New<PbString> pbJsonDecodeErrorCodeMessageText(int64_t ec);

PB_TYPE(PbJsonDecodeError, pbJsonDecodeError, pb, PB_JSON_DECODE_ERROR);
New<PbJsonDecodeError> pbJsonDecodeErrorCreate(int64_t errCode, PbLocation* location);
New<PbJsonDecodeError> pb___JsonDecodeErrorCreate(int64_t errCode, PbParserLocationMap* map, const uint32_t* ch);
int64_t pbJsonDecodeErrorCode(PbJsonDecodeError* err);
New<PbLocation> pbJsonDecodeErrorLocation(PbJsonDecodeError* err);
int pbJsonDecodeErrorHasLocation(PbJsonDecodeError* err);
New<PbMessage> pbJsonDecodeErrorToMessage(PbJsonDecodeError* err);
}
