// What a store consists of, for the encoders and decoders of module pb. Everybody else uses pb_store.h.
#pragma once
#include "pb/base/store/pb_members.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/store/pb_store_value.h"

namespace pb {
struct StoreValue {
    uint8_t hints = 0;
    Text text;
    Place place;
    auto operator<=>(const StoreValue&) const = default;
};

StoreValue nullValue();
StoreValue boolValue(int b);
StoreValue intValue(int64_t i);
StoreValue realValue(double r);
StoreValue textValue(PbString* value);

// The whole text must read so. Otherwise the result is 0, -1 or 0.0.
int readBool(std::string_view text, int* b);
int readInt(std::string_view text, int64_t* i, int64_t base = -1);
int readReal(std::string_view text, double* r, int64_t base = -1);

// Whether a text is just what would be written for the number that it reads as. A real number that is not may still be.
bool isCanonicalInt(std::string_view text);
bool isCanonicalReal(std::string_view text);

// Writes null, true, false or the number that a value is. False: it is a text.
bool appendWord(std::string& dest, const StoreValue& value);

inline bool isAddressChar(uint32_t ch) {
    return (ch >= 'A' && ch <= 'Z') || (ch >= 'a' && ch <= 'z') || (ch >= '0' && ch <= '9') || ch == '.' || ch == '_' ||
           ch == '-';
}

inline bool isAddress(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), isAddressChar);
}

using StoreMember = Member<StoreValue, PbStore>;
using StoreMembers = Members<StoreMember>;
}  // namespace pb

struct PbStoreValue : pb::Object<PbStoreValue, pb___sort_PB___STORE_VALUE> {
    pb::StoreValue value;

    explicit PbStoreValue(pb::StoreValue value) : value(std::move(value)) {}

    auto operator<=>(const PbStoreValue&) const = default;
};

struct PbStore : pb::Object<PbStore, pb___sort_PB_STORE> {
    int64_t hints = 0;
    pb::StoreMembers members;
    pb::Place place;

    auto operator<=>(const PbStore&) const = default;

    bool isArray() const { return hints & PB_STORE_HINT_ARRAY; }

    bool isArrayManaged() const { return hints & PB_STORE_HINT_ARRAY_MANAGED; }
};
