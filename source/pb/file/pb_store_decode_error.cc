#include "pb/file/pb_store_decode_error.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"
#include "pb/file/pb_header_decode_error.h"
#include "pb/io/pb_message.h"
#include "pb/io/pb_parser_location_map.h"
#include "pb/json/pb_json_decode_error.h"
#include "pb/object/pb_record.h"

PB_DEFINE_ENUM(pb, StoreDecodeErrorCode, ec, PB_STORE_DECODE_ERROR_CODE_OK( ec ),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_HEADER), PB_NAME(PB_STORE_DECODE_ERROR_CODE_ENCODING),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_CHARSET), PB_NAME(PB_STORE_DECODE_ERROR_CODE_TRAILING),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_END), PB_NAME(PB_STORE_DECODE_ERROR_CODE_TOKEN),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_UNEXPECTED), PB_NAME(PB_STORE_DECODE_ERROR_CODE_NLF),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_ADDRESS), PB_NAME(PB_STORE_DECODE_ERROR_CODE_DUPLICATE),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_ESCAPE), PB_NAME(PB_STORE_DECODE_ERROR_CODE_DEPTH),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_JSON_ENCODING), PB_NAME(PB_STORE_DECODE_ERROR_CODE_JSON_VALUE),
               PB_NAME(PB_STORE_DECODE_ERROR_CODE_LEGACY_BINARY_ENCODING));

New<PbString> pbStoreDecodeErrorCodeMessageText(int64_t ec) {
    static const char* const texts[] = {
        "header malformed",
        "invalid store encoding",
        "invalid charset encoding",
        "trailing content after data",
        "unexpected end of input",
        "invalid token",
        "unexpected token",
        "unexpected new line",
        "invalid address",
        "duplicate address in store",
        "invalid escape sequence",
        "maximum nesting depth exceeded",
        "invalid JSON encoding",
        "non-object/array JSON value",
        "invalid binary store encoding",
    };
    PB_CHECK( PB_STORE_DECODE_ERROR_CODE_OK( ec ) );
    return pb::string(texts[ec]);
}

struct PbStoreDecodeError : pb::Object<PbStoreDecodeError, pb___sort_PB_STORE_DECODE_ERROR> {
    int64_t code;
    Ref<PbLocation> location;
    Ref<PbHeaderDecodeError> headerDecodeError;  // with the code HEADER
    Ref<PbJsonDecodeError> jsonDecodeError;      // with the code JSON_ENCODING

    PbStoreDecodeError(int64_t code, PbLocation* location) : code(code), location(location) {}
};

PB_DEFINE_TYPE(PbStoreDecodeError, pbStoreDecodeError, pb, PB_STORE_DECODE_ERROR);
PB_GET(pbStoreDecodeError, err, Code, code);
PB_GET(pbStoreDecodeError, err, Location, location);
PB_HAS(pbStoreDecodeError, err, Location, location);
PB_GET(pbStoreDecodeError, err, HeaderDecodeError, headerDecodeError);
PB_HAS(pbStoreDecodeError, err, HeaderDecodeError, headerDecodeError);
PB_GET(pbStoreDecodeError, err, JsonDecodeError, jsonDecodeError);
PB_HAS(pbStoreDecodeError, err, JsonDecodeError, jsonDecodeError);

New<PbStoreDecodeError> pbStoreDecodeErrorCreate(int64_t errCode, PbLocation* location) {
    PB_CHECK( PB_STORE_DECODE_ERROR_CODE_OK( errCode ) );
    return pb::make<PbStoreDecodeError>(errCode, location);
}

New<PbStoreDecodeError> pbStoreDecodeErrorCreateWithHeaderDecodeError(PbHeaderDecodeError* headerDecodeError) {
    PB_CHECK( headerDecodeError );
    Ref<PbLocation> location = pbHeaderDecodeErrorLocation(headerDecodeError);
    Ref<PbStoreDecodeError> err = pbStoreDecodeErrorCreate(PB_STORE_DECODE_ERROR_CODE_HEADER, location);
    err->headerDecodeError = headerDecodeError;
    return err;
}

New<PbStoreDecodeError> pbStoreDecodeErrorCreateWithJsonDecodeError(PbJsonDecodeError* jsonDecodeError) {
    PB_CHECK( jsonDecodeError );
    Ref<PbLocation> location = pbJsonDecodeErrorLocation(jsonDecodeError);
    Ref<PbStoreDecodeError> err = pbStoreDecodeErrorCreate(PB_STORE_DECODE_ERROR_CODE_JSON_ENCODING, location);
    err->jsonDecodeError = jsonDecodeError;
    return err;
}

New<PbStoreDecodeError> pb___StoreDecodeErrorCreateWithLocationMap(int64_t errCode, PbParserLocationMap* map,
                                                                   const uint32_t* ch) {
    Ref<PbLocation> location;
    if (map && ch) location = pbParserLocationMapLookup(map, ch);
    return pbStoreDecodeErrorCreate(errCode, location);
}

New<PbMessage> pbStoreDecodeErrorToMessage(PbStoreDecodeError* err) {
    PB_CHECK( err );
    if (err->jsonDecodeError) return pbJsonDecodeErrorToMessage(err->jsonDecodeError);
    if (err->headerDecodeError) return pbHeaderDecodeErrorToMessage(err->headerDecodeError);
    return pbMessageCreate(PB_MESSAGE_LEVEL_ERROR, err->location, Ref(pbStoreDecodeErrorCodeMessageText(err->code)));
}
