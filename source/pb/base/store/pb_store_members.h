// The records of a store and its values, for the encoders and decoders of module pb. Everybody else uses pb_store.h.
// Nothing here copies on write: only the sole holder of a store may change its record.
#pragma once
#include "pb/base/store/pb_members.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/store/pb_store_value.h"

namespace pb {
struct StoreValue {
    uint8_t hints = 0;  // PB___STORE_VALUE_HINT_*
    Text text;
    Place place;
    auto operator<=>(const StoreValue&) const = default;
};

// The values that pbStoreSetValueNull and its kin store.
StoreValue nullValue();
StoreValue boolValue(int b);
StoreValue intValue(int64_t i);
StoreValue realValue(double r);
StoreValue textValue(PbString* value);

// These return whether the whole text can be read as that type. If not, they store 0, -1 and 0.0 respectively.
int readBool(std::string_view text, int* b);
int readInt(std::string_view text, int64_t* i, int64_t base = -1);
int readReal(std::string_view text, double* r, int64_t base = -1);

// Quick tests that a text is exactly what intValue or realValue would write for its number, so that it need not be
// converted. They may return false for a canonical text, such as one with very many digits.
bool isCanonicalInt(std::string_view text);
bool isCanonicalReal(std::string_view text);

// Appends null, true, false or a number, as the hints of the value say. Returns false and appends nothing if it has no
// hint or its text does not fit the hint: the caller then writes it as a string.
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

// For pb_store_reading.h: somebody asked for the member at this address.
void noteQuestion(PbStore* store, std::string_view address);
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
