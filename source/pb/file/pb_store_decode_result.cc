/*
 * Keeps the outcome of a decoding as three references that are set at creation: a success has a
 * store and perhaps a header, a failure has an error, and which of the two is present answers
 * IsSuccess and IsError.
 */
#include "pb/file/pb_store_decode_result.h"
#include "pb/base/store/pb_store.h"
#include "pb/file/pb_store_decode_error.h"
#include "pb/file/pb_store_header.h"

struct PbStoreDecodeResult : pb::Object<PbStoreDecodeResult, pb___sort_PB_STORE_DECODE_RESULT> {
    Ref<PbStore> store;
    Ref<PbStoreHeader> header;
    Ref<PbStoreDecodeError> error;
};

PB_DEFINE_TYPE(PbStoreDecodeResult, pbStoreDecodeResult, pb, PB_STORE_DECODE_RESULT);
PB_GET(pbStoreDecodeResult, res, Store, store);
PB_HAS(pbStoreDecodeResult, res, Store, store);
PB_GET(pbStoreDecodeResult, res, Header, header);
PB_HAS(pbStoreDecodeResult, res, Header, header);
PB_GET(pbStoreDecodeResult, res, Error, error);
PB_HAS(pbStoreDecodeResult, res, Error, error);

int pbStoreDecodeResultIsSuccess(PbStoreDecodeResult* res) { return pbStoreDecodeResultHasStore(res); }

int pbStoreDecodeResultIsError(PbStoreDecodeResult* res) { return pbStoreDecodeResultHasError(res); }

// The header is not checked because null is a normal argument: the legacy decoders in
// pb_store_encoding.cc pass it, and pbStoreDecode adds a header afterwards by making a second
// result.
New<PbStoreDecodeResult> pbStoreDecodeResultCreateSuccess(PbStore* store, PbStoreHeader* header) {
    PB_CHECK( store );
    Ref<PbStoreDecodeResult> res = pb::make<PbStoreDecodeResult>();
    res->store = store;
    res->header = header;
    return res;
}

New<PbStoreDecodeResult> pbStoreDecodeResultCreateError(PbStoreDecodeError* err) {
    PB_CHECK( err );
    Ref<PbStoreDecodeResult> res = pb::make<PbStoreDecodeResult>();
    res->error = err;
    return res;
}
