// Why and where data has no valid header. It never changes, so any thread may read it. An invalid code ends the
// process, and so does a null argument other than a location.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_HEADER_START = 0;    // no first separator line: there is no header
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_HEADER_END = 1;      // no second separator line
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_HEADER_END_NLF = 2;  // it does not end as the first one does
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_INDICATOR = 3;       // the line with type and version is malformed
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_TYPE = 4;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_MODULE_VERSION = 5;
constexpr int64_t PB_HEADER_DECODE_ERROR_CODE_STORE = 6;

constexpr bool PB_HEADER_DECODE_ERROR_CODE_OK(int64_t code) {
    return code >= 0 && code <= PB_HEADER_DECODE_ERROR_CODE_STORE;
}

struct PbLocation;
struct PbMessage;
struct PbStoreDecodeError;

extern "C" {
void pb___HeaderDecodeErrorCodeStartup();
void pb___HeaderDecodeErrorCodeShutdown();
int64_t pbHeaderDecodeErrorCodeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbHeaderDecodeErrorCodeToString(int64_t ec);
New<PbString> pbHeaderDecodeErrorCodeMessageText(int64_t ec);  // for the user, such as "type invalid"

PB_TYPE(PbHeaderDecodeError, pbHeaderDecodeError, pb, PB_HEADER_DECODE_ERROR);

// Only the second of these makes an error with the code STORE; giving that to the first ends the process.
New<PbHeaderDecodeError> pbHeaderDecodeErrorCreate(int64_t errorCode, PbLocation* location);
New<PbHeaderDecodeError> pbHeaderDecodeErrorCreateWithStoreDecodeError(PbStoreDecodeError* storeDecodeError);

int64_t pbHeaderDecodeErrorCode(PbHeaderDecodeError* err);
New<PbLocation> pbHeaderDecodeErrorLocation(PbHeaderDecodeError* err);  // null when it is unknown
int pbHeaderDecodeErrorHasLocation(PbHeaderDecodeError* err);

// Null unless the code is STORE.
New<PbStoreDecodeError> pbHeaderDecodeErrorStoreDecodeError(PbHeaderDecodeError* err);
int pbHeaderDecodeErrorHasStoreDecodeError(PbHeaderDecodeError* err);

// An error message with the location; that of the store's error if there is one.
New<PbMessage> pbHeaderDecodeErrorToMessage(PbHeaderDecodeError* err);
}
