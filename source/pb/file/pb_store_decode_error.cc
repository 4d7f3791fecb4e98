#include "pb/file/pb_store_decode_error.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_indexed.h"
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
    static constexpr pb::Name texts[] = {
        {"header malformed", PB_STORE_DECODE_ERROR_CODE_HEADER},
        {"invalid store encoding", PB_STORE_DECODE_ERROR_CODE_ENCODING},
        {"invalid charset encoding", PB_STORE_DECODE_ERROR_CODE_CHARSET},
        {"trailing content after data", PB_STORE_DECODE_ERROR_CODE_TRAILING},
        {"unexpected end of input", PB_STORE_DECODE_ERROR_CODE_END},
        {"invalid token", PB_STORE_DECODE_ERROR_CODE_TOKEN},
        {"unexpected token", PB_STORE_DECODE_ERROR_CODE_UNEXPECTED},
        {"unexpected new line", PB_STORE_DECODE_ERROR_CODE_NLF},
        {"invalid address", PB_STORE_DECODE_ERROR_CODE_ADDRESS},
        {"duplicate address in store", PB_STORE_DECODE_ERROR_CODE_DUPLICATE},
        {"invalid escape sequence", PB_STORE_DECODE_ERROR_CODE_ESCAPE},
        {"maximum nesting depth exceeded", PB_STORE_DECODE_ERROR_CODE_DEPTH},
        {"invalid JSON encoding", PB_STORE_DECODE_ERROR_CODE_JSON_ENCODING},
        {"non-object/array JSON value", PB_STORE_DECODE_ERROR_CODE_JSON_VALUE},
        {"invalid binary store encoding", PB_STORE_DECODE_ERROR_CODE_LEGACY_BINARY_ENCODING},
    };
    static_assert(pb::isIndexedByValue(texts));
    PB_CHECK( PB_STORE_DECODE_ERROR_CODE_OK( ec ) );
    return pb::string(texts[ec].name);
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
