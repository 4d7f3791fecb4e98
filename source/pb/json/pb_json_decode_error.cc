/*
 * Pairs an error code with an optional place in the text, and turns the pair into a message. Codes
 * are checked when an error is created, so that the wording can later be looked up with the code
 * as an index. Parsers that hold a pointer to a character have a creator of their own, which finds
 * the location through a map and then joins the ordinary path.
 */
#include "pb/json/pb_json_decode_error.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_indexed.h"
#include "pb/io/pb_message.h"
#include "pb/io/pb_parser_location_map.h"
#include "pb/object/pb_record.h"

PB_DEFINE_ENUM(pb, JsonDecodeErrorCode, ec, PB_JSON_DECODE_ERROR_CODE_OK( ec ),
               PB_NAME(PB_JSON_DECODE_ERROR_CODE_CHARSET), PB_NAME(PB_JSON_DECODE_ERROR_CODE_TRAILING),
               PB_NAME(PB_JSON_DECODE_ERROR_CODE_END), PB_NAME(PB_JSON_DECODE_ERROR_CODE_TOKEN),
               PB_NAME(PB_JSON_DECODE_ERROR_CODE_UNEXPECTED), PB_NAME(PB_JSON_DECODE_ERROR_CODE_DUPLICATE),
               PB_NAME(PB_JSON_DECODE_ERROR_CODE_ESCAPE), PB_NAME(PB_JSON_DECODE_ERROR_CODE_DEPTH));

New<PbString> pbJsonDecodeErrorCodeMessageText(int64_t ec) {
    static constexpr pb::Name texts[] = {
        {"invalid charset encoding", PB_JSON_DECODE_ERROR_CODE_CHARSET},
        {"trailing content after JSON data", PB_JSON_DECODE_ERROR_CODE_TRAILING},
        {"unexpected end of input", PB_JSON_DECODE_ERROR_CODE_END},
        {"invalid JSON token", PB_JSON_DECODE_ERROR_CODE_TOKEN},
        {"unexpected JSON token", PB_JSON_DECODE_ERROR_CODE_UNEXPECTED},
        {"duplicate member name in JSON object", PB_JSON_DECODE_ERROR_CODE_DUPLICATE},
        {"invalid escape sequence", PB_JSON_DECODE_ERROR_CODE_ESCAPE},
        {"maximum nesting depth exceeded", PB_JSON_DECODE_ERROR_CODE_DEPTH},
    };
    // The lookup below uses the code as an index, so the rows must stand in the order of the
    // codes' values. A new code needs its row at the matching place.
    static_assert(pb::isIndexedByValue(texts));
    // Has to come before the lookup, because it keeps the index within the table.
    PB_CHECK( PB_JSON_DECODE_ERROR_CODE_OK( ec ) );
    return pb::string(texts[ec].name);
}

struct PbJsonDecodeError : pb::Object<PbJsonDecodeError, pb___sort_PB_JSON_DECODE_ERROR> {
    int64_t code;
    Ref<PbLocation> location;

    PbJsonDecodeError(int64_t code, PbLocation* location) : code(code), location(location) {}
};

PB_DEFINE_TYPE(PbJsonDecodeError, pbJsonDecodeError, pb, PB_JSON_DECODE_ERROR);
PB_GET(pbJsonDecodeError, err, Code, code);
PB_GET(pbJsonDecodeError, err, Location, location);
PB_HAS(pbJsonDecodeError, err, Location, location);

New<PbJsonDecodeError> pbJsonDecodeErrorCreate(int64_t errCode, PbLocation* location) {
    PB_CHECK( PB_JSON_DECODE_ERROR_CODE_OK( errCode ) );
    return pb::make<PbJsonDecodeError>(errCode, location);
}

New<PbJsonDecodeError> pb___JsonDecodeErrorCreate(int64_t errCode, PbParserLocationMap* map, const uint32_t* ch) {
    Ref<PbLocation> location;
    // Without a map or a character the error is still created, with a null location.
    if (map && ch) location = pbParserLocationMapLookup(map, ch);
    return pbJsonDecodeErrorCreate(errCode, location);
}

New<PbMessage> pbJsonDecodeErrorToMessage(PbJsonDecodeError* err) {
    PB_CHECK( err );
    return pbMessageCreate(PB_MESSAGE_LEVEL_ERROR, err->location, Ref(pbJsonDecodeErrorCodeMessageText(err->code)));
}
