// Why and where bytes do not decode to a store. It never changes, so any thread may read it. An invalid code ends the
// process, and so does a null error.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_STORE_DECODE_ERROR_CODE_HEADER = 0;      // the header is malformed
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_ENCODING = 1;    // the data after the header fits no encoding
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_CHARSET = 2;     // not valid UTF-8
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_TRAILING = 3;    // something follows the store
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_END = 4;         // the input ends too early
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_TOKEN = 5;       // a string is unclosed or has a control character
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_UNEXPECTED = 6;  // a token in the wrong place
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_NLF = 7;         // a line ends where a value must come
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_ADDRESS = 8;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_DUPLICATE = 9;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_ESCAPE = 10;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_DEPTH = 11;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_JSON_ENCODING = 12;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_JSON_VALUE = 13;  // valid JSON, but neither object nor array
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_LEGACY_BINARY_ENCODING = 14;

constexpr bool PB_STORE_DECODE_ERROR_CODE_OK(int64_t code) {
    return code >= 0 && code <= PB_STORE_DECODE_ERROR_CODE_LEGACY_BINARY_ENCODING;
}

struct PbHeaderDecodeError;
struct PbJsonDecodeError;
struct PbLocation;
struct PbMessage;
struct PbParserLocationMap;

extern "C" {
void pb___StoreDecodeErrorCodeStartup();
void pb___StoreDecodeErrorCodeShutdown();
int64_t pbStoreDecodeErrorCodeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbStoreDecodeErrorCodeToString(int64_t ec);
New<PbString> pbStoreDecodeErrorCodeMessageText(int64_t ec);  // for the user, such as "invalid token"

PB_TYPE(PbStoreDecodeError, pbStoreDecodeError, pb, PB_STORE_DECODE_ERROR);
New<PbStoreDecodeError> pbStoreDecodeErrorCreate(int64_t errCode, PbLocation* location);  // the location may be null

// These wrap another error under the code HEADER or JSON_ENCODING, and take its location.
New<PbStoreDecodeError> pbStoreDecodeErrorCreateWithHeaderDecodeError(PbHeaderDecodeError* headerDecodeError);
New<PbStoreDecodeError> pbStoreDecodeErrorCreateWithJsonDecodeError(PbJsonDecodeError* jsonDecodeError);

// Looks up the location of ch in the map. If either is null, the error has no location.
New<PbStoreDecodeError> pb___StoreDecodeErrorCreateWithLocationMap(int64_t errCode, PbParserLocationMap* map,
                                                                   const uint32_t* ch);

// The location is null when it is unknown, and the other errors are null unless this one wraps them.
int64_t pbStoreDecodeErrorCode(PbStoreDecodeError* err);
New<PbLocation> pbStoreDecodeErrorLocation(PbStoreDecodeError* err);
int pbStoreDecodeErrorHasLocation(PbStoreDecodeError* err);
New<PbHeaderDecodeError> pbStoreDecodeErrorHeaderDecodeError(PbStoreDecodeError* err);
int pbStoreDecodeErrorHasHeaderDecodeError(PbStoreDecodeError* err);
New<PbJsonDecodeError> pbStoreDecodeErrorJsonDecodeError(PbStoreDecodeError* err);
int pbStoreDecodeErrorHasJsonDecodeError(PbStoreDecodeError* err);

// An error message with the location; that of the wrapped error if there is one.
New<PbMessage> pbStoreDecodeErrorToMessage(PbStoreDecodeError* err);
}
