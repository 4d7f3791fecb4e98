#include "pb/file/pb_header_decode_error.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_indexed.h"
#include "pb/file/pb_store_decode_error.h"
#include "pb/io/pb_message.h"
#include "pb/object/pb_record.h"

PB_DEFINE_ENUM(pb, HeaderDecodeErrorCode, ec, PB_HEADER_DECODE_ERROR_CODE_OK( ec ),
               PB_NAME(PB_HEADER_DECODE_ERROR_CODE_HEADER_START), PB_NAME(PB_HEADER_DECODE_ERROR_CODE_HEADER_END),
               PB_NAME(PB_HEADER_DECODE_ERROR_CODE_HEADER_END_NLF), PB_NAME(PB_HEADER_DECODE_ERROR_CODE_INDICATOR),
               PB_NAME(PB_HEADER_DECODE_ERROR_CODE_TYPE), PB_NAME(PB_HEADER_DECODE_ERROR_CODE_MODULE_VERSION),
               PB_NAME(PB_HEADER_DECODE_ERROR_CODE_STORE));

New<PbString> pbHeaderDecodeErrorCodeMessageText(int64_t ec) {
    static constexpr pb::Name texts[] = {
        {"leading separator line missing", PB_HEADER_DECODE_ERROR_CODE_HEADER_START},
        {"trailing separator line missing", PB_HEADER_DECODE_ERROR_CODE_HEADER_END},
        {"trailing separator line NLF unexpected", PB_HEADER_DECODE_ERROR_CODE_HEADER_END_NLF},
        {"indicator line malformed", PB_HEADER_DECODE_ERROR_CODE_INDICATOR},
        {"type invalid", PB_HEADER_DECODE_ERROR_CODE_TYPE},
        {"module version invalid", PB_HEADER_DECODE_ERROR_CODE_MODULE_VERSION},
        {"store encoding invalid", PB_HEADER_DECODE_ERROR_CODE_STORE},
    };
    static_assert(pb::isIndexedByValue(texts));
    PB_CHECK( PB_HEADER_DECODE_ERROR_CODE_OK( ec ) );
    return pb::string(texts[ec].name);
}

struct PbHeaderDecodeError : pb::Object<PbHeaderDecodeError, pb___sort_PB_HEADER_DECODE_ERROR> {
    int64_t code;
    Ref<PbLocation> location;
    Ref<PbStoreDecodeError> storeDecodeError;  // with the code STORE

    PbHeaderDecodeError(int64_t code, PbLocation* location) : code(code), location(location) {}
};

PB_DEFINE_TYPE(PbHeaderDecodeError, pbHeaderDecodeError, pb, PB_HEADER_DECODE_ERROR);
PB_GET(pbHeaderDecodeError, err, Code, code);
PB_GET(pbHeaderDecodeError, err, Location, location);
PB_HAS(pbHeaderDecodeError, err, Location, location);
PB_GET(pbHeaderDecodeError, err, StoreDecodeError, storeDecodeError);
PB_HAS(pbHeaderDecodeError, err, StoreDecodeError, storeDecodeError);

New<PbHeaderDecodeError> pbHeaderDecodeErrorCreate(int64_t errorCode, PbLocation* location) {
    PB_CHECK( PB_HEADER_DECODE_ERROR_CODE_OK( errorCode ) );
    PB_CHECK( errorCode != PB_HEADER_DECODE_ERROR_CODE_STORE );
    return pb::make<PbHeaderDecodeError>(errorCode, location);
}

New<PbHeaderDecodeError> pbHeaderDecodeErrorCreateWithStoreDecodeError(PbStoreDecodeError* storeDecodeError) {
    PB_CHECK( storeDecodeError );
    Ref<PbLocation> location = pbStoreDecodeErrorLocation(storeDecodeError);
    Ref<PbHeaderDecodeError> err = pb::make<PbHeaderDecodeError>(PB_HEADER_DECODE_ERROR_CODE_STORE, location);
    err->storeDecodeError = storeDecodeError;
    return err;
}

New<PbMessage> pbHeaderDecodeErrorToMessage(PbHeaderDecodeError* err) {
    PB_CHECK( err );
    if (err->storeDecodeError) return pbStoreDecodeErrorToMessage(err->storeDecodeError);
    return pbMessageCreate(PB_MESSAGE_LEVEL_ERROR, err->location, Ref(pbHeaderDecodeErrorCodeMessageText(err->code)));
}
