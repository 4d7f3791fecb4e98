// The result of pbHeaderDecode. A success has the header, the data after it ("trailing") and the location where that
// begins; a failure has only the error. The getter of what it lacks returns null.
//
// It never changes, so any thread may read it. A null argument ends the process, except for the location of an error.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbHeader;
struct PbHeaderDecodeError;
struct PbLocation;
struct PbMessage;
struct PbStoreDecodeError;

extern "C" {
PB_TYPE(PbHeaderDecodeResult, pbHeaderDecodeResult, pb, PB_HEADER_DECODE_RESULT);
New<PbHeaderDecodeResult> pbHeaderDecodeResultCreateSuccess(PbHeader* header, PbBuffer* trailing,
                                                            PbLocation* trailingBaseLocation);
New<PbHeaderDecodeResult> pbHeaderDecodeResultCreateError(PbHeaderDecodeError* err);
New<PbHeaderDecodeResult> pb___HeaderDecodeResultCreateError(int64_t errorCode, PbLocation* location);
New<PbHeaderDecodeResult> pb___HeaderDecodeResultCreateErrorWithStoreDecodeError(PbStoreDecodeError* storeDecodeError);

int pbHeaderDecodeResultIsSuccess(PbHeaderDecodeResult* res);
int pbHeaderDecodeResultIsError(PbHeaderDecodeResult* res);
New<PbHeader> pbHeaderDecodeResultHeader(PbHeaderDecodeResult* res);
int pbHeaderDecodeResultHasHeader(PbHeaderDecodeResult* res);
New<PbBuffer> pbHeaderDecodeResultTrailing(PbHeaderDecodeResult* res);
int pbHeaderDecodeResultHasTrailing(PbHeaderDecodeResult* res);
New<PbLocation> pbHeaderDecodeResultTrailingBaseLocation(PbHeaderDecodeResult* res);
int pbHeaderDecodeResultHasTrailingBaseLocation(PbHeaderDecodeResult* res);
New<PbHeaderDecodeError> pbHeaderDecodeResultError(PbHeaderDecodeResult* res);
int pbHeaderDecodeResultHasError(PbHeaderDecodeResult* res);
New<PbMessage> pbHeaderDecodeResultErrorToMessage(PbHeaderDecodeResult* res);  // a success ends the process
}
