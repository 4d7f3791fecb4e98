// Why, and where, bytes do not decode to a store.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_STORE_DECODE_ERROR_CODE_HEADER = 0;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_ENCODING = 1;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_CHARSET = 2;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_TRAILING = 3;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_END = 4;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_TOKEN = 5;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_UNEXPECTED = 6;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_NLF = 7;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_ADDRESS = 8;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_DUPLICATE = 9;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_ESCAPE = 10;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_DEPTH = 11;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_JSON_ENCODING = 12;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_JSON_VALUE = 13;
constexpr int64_t PB_STORE_DECODE_ERROR_CODE_LEGACY_BINARY_ENCODING = 14;

constexpr bool PB_STORE_DECODE_ERROR_CODE_OK(int64_t code) { return code >= 0 && code <= 14; }

struct PbHeaderDecodeError;
struct PbJsonDecodeError;
struct PbLocation;
struct PbMessage;
struct PbParserLocationMap;

extern "C" {
void pb___StoreDecodeErrorCodeStartup();
void pb___StoreDecodeErrorCodeShutdown();
int64_t pbStoreDecodeErrorCodeFromString(PbString* pbs);
New<PbString> pbStoreDecodeErrorCodeToString(int64_t ec);
New<PbString> pbStoreDecodeErrorCodeMessageText(int64_t ec);

PB_TYPE(PbStoreDecodeError, pbStoreDecodeError, pb, PB_STORE_DECODE_ERROR);
New<PbStoreDecodeError> pbStoreDecodeErrorCreate(int64_t errCode, PbLocation* location);
New<PbStoreDecodeError> pbStoreDecodeErrorCreateWithHeaderDecodeError(PbHeaderDecodeError* headerDecodeError);
New<PbStoreDecodeError> pbStoreDecodeErrorCreateWithJsonDecodeError(PbJsonDecodeError* jsonDecodeError);
New<PbStoreDecodeError> pb___StoreDecodeErrorCreateWithLocationMap(int64_t errCode, PbParserLocationMap* map,
                                                                   const uint32_t* ch);
int64_t pbStoreDecodeErrorCode(PbStoreDecodeError* err);
New<PbLocation> pbStoreDecodeErrorLocation(PbStoreDecodeError* err);
int pbStoreDecodeErrorHasLocation(PbStoreDecodeError* err);
New<PbHeaderDecodeError> pbStoreDecodeErrorHeaderDecodeError(PbStoreDecodeError* err);
int pbStoreDecodeErrorHasHeaderDecodeError(PbStoreDecodeError* err);
New<PbJsonDecodeError> pbStoreDecodeErrorJsonDecodeError(PbStoreDecodeError* err);
int pbStoreDecodeErrorHasJsonDecodeError(PbStoreDecodeError* err);
New<PbMessage> pbStoreDecodeErrorToMessage(PbStoreDecodeError* err);
}
