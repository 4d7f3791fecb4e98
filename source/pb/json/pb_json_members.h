// The record of a JSON value, for the encoders and decoders of module pb. Everybody else uses pb_json_value.h. Nothing
// here copies on write: only the sole holder of a value may change its record.
#pragma once
#include "pb/base/store/pb_store_members.h"
#include "pb/json/pb_json_value.h"

struct PbBuffer;
struct PbStoreDecodeResult;

namespace pb {
// A JSON value without its members.
struct JsonScalar {
    uint8_t type;             // PB_JSON_TYPE_*
    bool valueIsInt = false;  // see pbJsonValueIsInt
    bool valueIsReal = false;
    Text text;  // of a number or a string
    Place place;

    explicit JsonScalar(int64_t type = PB_JSON_TYPE_NULL, Text text = {}, Place place = {})
        : type(uint8_t(type)), text(std::move(text)), place(std::move(place)) {}
};

// The scalar of a text that is known to be a JSON number.
JsonScalar jsonNumber(std::string_view number);

// A decoded member that is neither object nor array is kept as a plain scalar, which is much smaller than a
// PbJsonValue. valueOf makes a PbJsonValue of it when somebody asks for the member.
using JsonMember = Member<JsonScalar, PbJsonValue>;
New<PbJsonValue> valueOf(const JsonMember& member);

// The store value for a scalar, and the empty store for a JSON array or object.
StoreValue storeValueOf(JsonScalar scalar);
New<PbStore> createStore(int64_t jsonType);

// These convert directly between a store and JSON text in UTF-8, without making JSON values on the way.
New<PbBuffer> writeStoreJson(PbStore* store);
New<PbStoreDecodeResult> readStoreJson(PbBuffer* buf, PbLocation* baseLocation);
}  // namespace pb

struct PbJsonValue : pb::Object<PbJsonValue, pb___sort_PB_JSON_VALUE>, pb::JsonScalar {
    using JsonScalar::type;  // the object header has a field of this name too

    union {
        int64_t valueInt = 0;
        double valueReal;  // of a number that is no integer
    };

    pb::Members<pb::JsonMember> members;

    PbJsonValue() = default;

    explicit PbJsonValue(JsonScalar scalar) { become(std::move(scalar)); }

    // Replaces the whole content by the scalar, and drops all members.
    void become(JsonScalar scalar);

    bool isArray() const { return type == PB_JSON_TYPE_ARRAY; }
};
