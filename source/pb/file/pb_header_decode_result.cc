#include "pb/file/pb_header_decode_result.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/file/pb_header.h"
#include "pb/file/pb_header_decode_error.h"
#include "pb/io/pb_location.h"
#include "pb/object/pb_record.h"

struct PbHeaderDecodeResult : pb::Object<PbHeaderDecodeResult, pb___sort_PB_HEADER_DECODE_RESULT> {
    Ref<PbHeader> header;
    Ref<PbBuffer> trailing;
    Ref<PbLocation> trailingBaseLocation;
    Ref<PbHeaderDecodeError> error;
};

PB_DEFINE_TYPE(PbHeaderDecodeResult, pbHeaderDecodeResult, pb, PB_HEADER_DECODE_RESULT);
PB_GET(pbHeaderDecodeResult, res, Header, header);
PB_HAS(pbHeaderDecodeResult, res, Header, header);
PB_GET(pbHeaderDecodeResult, res, Trailing, trailing);
PB_HAS(pbHeaderDecodeResult, res, Trailing, trailing);
PB_GET(pbHeaderDecodeResult, res, TrailingBaseLocation, trailingBaseLocation);
PB_HAS(pbHeaderDecodeResult, res, TrailingBaseLocation, trailingBaseLocation);
PB_GET(pbHeaderDecodeResult, res, Error, error);
PB_HAS(pbHeaderDecodeResult, res, Error, error);

int pbHeaderDecodeResultIsSuccess(PbHeaderDecodeResult* res) { return pbHeaderDecodeResultHasHeader(res); }

int pbHeaderDecodeResultIsError(PbHeaderDecodeResult* res) { return pbHeaderDecodeResultHasError(res); }

New<PbHeaderDecodeResult> pbHeaderDecodeResultCreateSuccess(PbHeader* header, PbBuffer* trailing,
                                                            PbLocation* trailingBaseLocation) {
    PB_CHECK( header );
    PB_CHECK( trailing );
    PB_CHECK( trailingBaseLocation );
    Ref<PbHeaderDecodeResult> res = pb::make<PbHeaderDecodeResult>();
    res->header = header;
    res->trailing = trailing;
    res->trailingBaseLocation = trailingBaseLocation;
    return res;
}

New<PbHeaderDecodeResult> pbHeaderDecodeResultCreateError(PbHeaderDecodeError* err) {
    PB_CHECK( err );
    Ref<PbHeaderDecodeResult> res = pb::make<PbHeaderDecodeResult>();
    res->error = err;
    return res;
}

New<PbHeaderDecodeResult> pb___HeaderDecodeResultCreateError(int64_t errorCode, PbLocation* location) {
    return pbHeaderDecodeResultCreateError(Ref(pbHeaderDecodeErrorCreate(errorCode, location)));
}

New<PbHeaderDecodeResult> pb___HeaderDecodeResultCreateErrorWithStoreDecodeError(PbStoreDecodeError* storeDecodeError) {
    return pbHeaderDecodeResultCreateError(Ref(pbHeaderDecodeErrorCreateWithStoreDecodeError(storeDecodeError)));
}

New<PbMessage> pbHeaderDecodeResultErrorToMessage(PbHeaderDecodeResult* res) {
    PB_CHECK( res );
    return pbHeaderDecodeErrorToMessage(res->error);
}
