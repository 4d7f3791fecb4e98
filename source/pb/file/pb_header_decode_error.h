// Why, and where, data has no valid header.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_HEADER_START = 0;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_HEADER_END = 1;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_HEADER_END_NLF = 2;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_INDICATOR = 3;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_TYPE = 4;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_MODULE_VERSION = 5;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_STORE = 6;

constexpr bool PB_HEADER_DECODE_ERROR_CODE_OK(int64_t code) { return code >= 0 && code <= 6; }

struct PbLocation;
struct PbMessage;
struct PbStoreDecodeError;

extern "C" {
void pb___HeaderDecodeErrorCodeStartup();
void pb___HeaderDecodeErrorCodeShutdown();
int64_t pbHeaderDecodeErrorCodeFromString(PbString* pbs);
New<PbString> pbHeaderDecodeErrorCodeToString(int64_t ec);
New<PbString> pbHeaderDecodeErrorCodeMessageText(int64_t ec);

PB_TYPE(PbHeaderDecodeError, pbHeaderDecodeError, pb, PB_HEADER_DECODE_ERROR);
New<PbHeaderDecodeError> pbHeaderDecodeErrorCreate(int64_t errorCode, PbLocation* location);
New<PbHeaderDecodeError> pbHeaderDecodeErrorCreateWithStoreDecodeError(PbStoreDecodeError* storeDecodeError);
int64_t pbHeaderDecodeErrorCode(PbHeaderDecodeError* err);
New<PbLocation> pbHeaderDecodeErrorLocation(PbHeaderDecodeError* err);
int pbHeaderDecodeErrorHasLocation(PbHeaderDecodeError* err);
New<PbStoreDecodeError> pbHeaderDecodeErrorStoreDecodeError(PbHeaderDecodeError* err);
int pbHeaderDecodeErrorHasStoreDecodeError(PbHeaderDecodeError* err);
New<PbMessage> pbHeaderDecodeErrorToMessage(PbHeaderDecodeError* err);
}
