// The result of pbStoreDecode. A success has the store, and the header if the data had one; a failure has only the
// error. The getter of what it lacks returns null.
//
// It never changes, so any thread may read it. A null argument other than the header ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct PbStoreDecodeError;
struct PbStoreHeader;

extern "C" {
PB_TYPE(PbStoreDecodeResult, pbStoreDecodeResult, pb, PB_STORE_DECODE_RESULT);
New<PbStoreDecodeResult> pbStoreDecodeResultCreateSuccess(PbStore* store, PbStoreHeader* header);
New<PbStoreDecodeResult> pbStoreDecodeResultCreateError(PbStoreDecodeError* err);
int pbStoreDecodeResultIsSuccess(PbStoreDecodeResult* res);
int pbStoreDecodeResultIsError(PbStoreDecodeResult* res);
New<PbStore> pbStoreDecodeResultStore(PbStoreDecodeResult* res);
int pbStoreDecodeResultHasStore(PbStoreDecodeResult* res);
New<PbStoreHeader> pbStoreDecodeResultHeader(PbStoreDecodeResult* res);
int pbStoreDecodeResultHasHeader(PbStoreDecodeResult* res);
New<PbStoreDecodeError> pbStoreDecodeResultError(PbStoreDecodeResult* res);
int pbStoreDecodeResultHasError(PbStoreDecodeResult* res);
}
