// Why a text could not be read as JSON, and where. An error never changes, and any thread may use it. A null error, and
// a code that is not one of those below, end the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_JSON_DECODE_ERROR_CODE_CHARSET,     // the bytes are not valid in the charset
    PB_JSON_DECODE_ERROR_CODE_TRAILING,    // more than white space follows the value
    PB_JSON_DECODE_ERROR_CODE_END,         // the text ends where a token must come
    PB_JSON_DECODE_ERROR_CODE_TOKEN,       // a malformed word, number or string
    PB_JSON_DECODE_ERROR_CODE_UNEXPECTED,  // a valid token in the wrong place
    PB_JSON_DECODE_ERROR_CODE_DUPLICATE,   // an object has a name twice
    PB_JSON_DECODE_ERROR_CODE_ESCAPE,      // a malformed escape sequence in a string
    PB_JSON_DECODE_ERROR_CODE_DEPTH        // values are nested too deeply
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
New<PbString> pbJsonDecodeErrorCodeMessageText(int64_t ec);  // a few English words for the user

PB_TYPE(PbJsonDecodeError, pbJsonDecodeError, pb, PB_JSON_DECODE_ERROR);

// The location may be null. The second function looks it up for the character at ch; if map or ch is null, the error
// has none.
New<PbJsonDecodeError> pbJsonDecodeErrorCreate(int64_t errCode, PbLocation* location);
New<PbJsonDecodeError> pb___JsonDecodeErrorCreate(int64_t errCode, PbParserLocationMap* map, const uint32_t* ch);

int64_t pbJsonDecodeErrorCode(PbJsonDecodeError* err);
New<PbLocation> pbJsonDecodeErrorLocation(PbJsonDecodeError* err);  // null if it has none
int pbJsonDecodeErrorHasLocation(PbJsonDecodeError* err);
New<PbMessage> pbJsonDecodeErrorToMessage(PbJsonDecodeError* err);  // of level ERROR, with the location
}
