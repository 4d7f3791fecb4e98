// What a JSON value consists of, for the encoders and decoders of module pb. Everybody else uses pb_json_value.h.
#pragma once
#include "pb/base/store/pb_store_members.h"
#include "pb/json/pb_json_value.h"

struct PbBuffer;
struct PbStoreDecodeResult;

namespace pb {
struct JsonScalar {
    uint8_t type;
    bool valueIsInt = false;  // how a number may be read
    bool valueIsReal = false;
    Text text;  // of a number or a string
    Place place;

    explicit JsonScalar(int64_t type = PB_JSON_TYPE_NULL, Text text = {}, Place place = {})
        : type(uint8_t(type)), text(std::move(text)), place(std::move(place)) {}
};

JsonScalar jsonNumber(std::string_view number);

// Members are small as long as nobody asks for one: then it becomes an object.
using JsonMember = Member<JsonScalar, PbJsonValue>;
New<PbJsonValue> valueOf(const JsonMember& member);

StoreValue storeValueOf(JsonScalar scalar);
New<PbStore> createStore(int64_t jsonType);  // with the hints of an array or an object

// Between a store and its text in JSON, without the values in between.
New<PbBuffer> writeStoreJson(PbStore* store);
New<PbStoreDecodeResult> readStoreJson(PbBuffer* buf, PbLocation* baseLocation);
}  // namespace pb

struct PbJsonValue : pb::Object<PbJsonValue, pb___sort_PB_JSON_VALUE>, pb::JsonScalar {
    using JsonScalar::type;  // not that of the object header

    union {
        int64_t valueInt = 0;
        double valueReal;  // of a number that is no integer
    };

    pb::Members<pb::JsonMember> members;

    PbJsonValue() = default;

    explicit PbJsonValue(JsonScalar scalar) { become(std::move(scalar)); }

    void become(JsonScalar scalar);

    bool isArray() const { return type == PB_JSON_TYPE_ARRAY; }
};
