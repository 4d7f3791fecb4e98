// The hierarchical record in which everything saves its options and its state. A member is a value (a text and a hint
// at what it was made from) or another store. A keyed store holds its members in the order of their addresses, an array
// in the order given; inserting by position makes an array, setting and deleting by address a keyed store.
#pragma once
#include "pb/object/pb_record.h"

constexpr int64_t PB_STORE_HINT_ARRAY = 1;          // the members form a list: encoders write no addresses
constexpr int64_t PB_STORE_HINT_ARRAY_MANAGED = 2;  // the address of a member is its index

struct PbLocation;
struct PbStoreValue;

extern "C" {
PB_TYPE(PbStore, pbStore, pb, PB_STORE);
void pb___StoreHintsStartup();
void pb___StoreHintsShutdown();
void pb___StoreStartup();
void pb___StoreShutdown();

int64_t pbStoreHintsNormalize(int64_t hints);
int64_t pbStoreHintsFromString(PbString* pbs);
New<PbString> pbStoreHintsToString(int64_t hints);
int pbStoreAddressOk(PbString* address);
int64_t pb___StoreAddressSkip(const uint32_t* chs, int64_t length);

New<PbStore> pbStoreCreate();
New<PbStore> pbStoreCreateArray();
New<PbStore> pbStoreCreateWithHints(int64_t hints);
New<PbStore> pbStoreCreateFrom(PbStore* source);
int64_t pbStoreHints(PbStore* store);
void pbStoreSetHints(PbStore** store, int64_t hints);
int64_t pbStoreLength(PbStore* store);
void pbStoreClear(PbStore** store);
New<PbString> pbStoreAddressAt(PbStore* store, int64_t idx);

// By address. A typed read that fails gives 0, -1 or 0.0.
int pbStoreHasAddress(PbStore* store, PbString* address);
int pbStoreHasAddressCstr(PbStore* store, const char* address, int64_t length);
int pbStoreHasAddressWcstr(PbStore* store, const wchar_t* address, int64_t length);
int pbStoreHasAddressFormat(PbStore* store, PbString* format, ...);
int pbStoreHasAddressFormatCstr(PbStore* store, const char* format, int64_t length, ...);
int pbStoreHasAddressFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

New<PbString> pbStoreValue(PbStore* store, PbString* address);
New<PbString> pbStoreValueCstr(PbStore* store, const char* address, int64_t length);
New<PbString> pbStoreValueWcstr(PbStore* store, const wchar_t* address, int64_t length);
New<PbString> pbStoreValueFormat(PbStore* store, PbString* format, ...);
New<PbString> pbStoreValueFormatCstr(PbStore* store, const char* format, int64_t length, ...);
New<PbString> pbStoreValueFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

int pbStoreValueNull(PbStore* store, PbString* address);
int pbStoreValueNullCstr(PbStore* store, const char* address, int64_t length);
int pbStoreValueNullWcstr(PbStore* store, const wchar_t* address, int64_t length);
int pbStoreValueNullFormat(PbStore* store, PbString* format, ...);
int pbStoreValueNullFormatCstr(PbStore* store, const char* format, int64_t length, ...);
int pbStoreValueNullFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

int pbStoreValueBool(PbStore* store, int* out, PbString* address);
int pbStoreValueBoolCstr(PbStore* store, int* out, const char* address, int64_t length);
int pbStoreValueBoolWcstr(PbStore* store, int* out, const wchar_t* address, int64_t length);
int pbStoreValueBoolFormat(PbStore* store, int* out, PbString* format, ...);
int pbStoreValueBoolFormatCstr(PbStore* store, int* out, const char* format, int64_t length, ...);
int pbStoreValueBoolFormatWcstr(PbStore* store, int* out, const wchar_t* format, int64_t length, ...);

int pbStoreValueInt(PbStore* store, int64_t* out, PbString* address);
int pbStoreValueIntCstr(PbStore* store, int64_t* out, const char* address, int64_t length);
int pbStoreValueIntWcstr(PbStore* store, int64_t* out, const wchar_t* address, int64_t length);
int pbStoreValueIntFormat(PbStore* store, int64_t* out, PbString* format, ...);
int pbStoreValueIntFormatCstr(PbStore* store, int64_t* out, const char* format, int64_t length, ...);
int pbStoreValueIntFormatWcstr(PbStore* store, int64_t* out, const wchar_t* format, int64_t length, ...);

int pbStoreValueReal(PbStore* store, double* out, PbString* address);
int pbStoreValueRealCstr(PbStore* store, double* out, const char* address, int64_t length);
int pbStoreValueRealWcstr(PbStore* store, double* out, const wchar_t* address, int64_t length);
int pbStoreValueRealFormat(PbStore* store, double* out, PbString* format, ...);
int pbStoreValueRealFormatCstr(PbStore* store, double* out, const char* format, int64_t length, ...);
int pbStoreValueRealFormatWcstr(PbStore* store, double* out, const wchar_t* format, int64_t length, ...);

int pbStoreHasValue(PbStore* store, PbString* address);
int pbStoreHasValueCstr(PbStore* store, const char* address, int64_t length);
int pbStoreHasValueWcstr(PbStore* store, const wchar_t* address, int64_t length);
int pbStoreHasValueFormat(PbStore* store, PbString* format, ...);
int pbStoreHasValueFormatCstr(PbStore* store, const char* format, int64_t length, ...);
int pbStoreHasValueFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

New<PbStore> pbStoreStore(PbStore* store, PbString* address);
New<PbStore> pbStoreStoreCstr(PbStore* store, const char* address, int64_t length);
New<PbStore> pbStoreStoreWcstr(PbStore* store, const wchar_t* address, int64_t length);
New<PbStore> pbStoreStoreFormat(PbStore* store, PbString* format, ...);
New<PbStore> pbStoreStoreFormatCstr(PbStore* store, const char* format, int64_t length, ...);
New<PbStore> pbStoreStoreFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

int pbStoreHasStore(PbStore* store, PbString* address);
int pbStoreHasStoreCstr(PbStore* store, const char* address, int64_t length);
int pbStoreHasStoreWcstr(PbStore* store, const wchar_t* address, int64_t length);
int pbStoreHasStoreFormat(PbStore* store, PbString* format, ...);
int pbStoreHasStoreFormatCstr(PbStore* store, const char* format, int64_t length, ...);
int pbStoreHasStoreFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

void pbStoreSetValue(PbStore** store, PbString* address, PbString* value);
void pbStoreSetValueCstr(PbStore** store, const char* address, int64_t length, PbString* value);
void pbStoreSetValueWcstr(PbStore** store, const wchar_t* address, int64_t length, PbString* value);
void pbStoreSetValueFormat(PbStore** store, PbString* format, PbString* value, ...);
void pbStoreSetValueFormatCstr(PbStore** store, const char* format, int64_t length, PbString* value, ...);
void pbStoreSetValueFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, PbString* value, ...);

void pbStoreSetValueNull(PbStore** store, PbString* address);
void pbStoreSetValueNullCstr(PbStore** store, const char* address, int64_t length);
void pbStoreSetValueNullWcstr(PbStore** store, const wchar_t* address, int64_t length);
void pbStoreSetValueNullFormat(PbStore** store, PbString* format, ...);
void pbStoreSetValueNullFormatCstr(PbStore** store, const char* format, int64_t length, ...);
void pbStoreSetValueNullFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, ...);

void pbStoreSetValueBool(PbStore** store, PbString* address, int b);
void pbStoreSetValueBoolCstr(PbStore** store, const char* address, int64_t length, int b);
void pbStoreSetValueBoolWcstr(PbStore** store, const wchar_t* address, int64_t length, int b);
void pbStoreSetValueBoolFormat(PbStore** store, PbString* format, int b, ...);
void pbStoreSetValueBoolFormatCstr(PbStore** store, const char* format, int64_t length, int b, ...);
void pbStoreSetValueBoolFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, int b, ...);

void pbStoreSetValueInt(PbStore** store, PbString* address, int64_t i);
void pbStoreSetValueIntCstr(PbStore** store, const char* address, int64_t length, int64_t i);
void pbStoreSetValueIntWcstr(PbStore** store, const wchar_t* address, int64_t length, int64_t i);
void pbStoreSetValueIntFormat(PbStore** store, PbString* format, int64_t i, ...);
void pbStoreSetValueIntFormatCstr(PbStore** store, const char* format, int64_t length, int64_t i, ...);
void pbStoreSetValueIntFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, int64_t i, ...);

void pbStoreSetValueReal(PbStore** store, PbString* address, double r);
void pbStoreSetValueRealCstr(PbStore** store, const char* address, int64_t length, double r);
void pbStoreSetValueRealWcstr(PbStore** store, const wchar_t* address, int64_t length, double r);
void pbStoreSetValueRealFormat(PbStore** store, PbString* format, double r, ...);
void pbStoreSetValueRealFormatCstr(PbStore** store, const char* format, int64_t length, double r, ...);
void pbStoreSetValueRealFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, double r, ...);

void pbStoreSetStore(PbStore** store, PbString* address, PbStore* subStore);
void pbStoreSetStoreCstr(PbStore** store, const char* address, int64_t length, PbStore* subStore);
void pbStoreSetStoreWcstr(PbStore** store, const wchar_t* address, int64_t length, PbStore* subStore);
void pbStoreSetStoreFormat(PbStore** store, PbString* format, PbStore* subStore, ...);
void pbStoreSetStoreFormatCstr(PbStore** store, const char* format, int64_t length, PbStore* subStore, ...);
void pbStoreSetStoreFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, PbStore* subStore, ...);

void pbStoreDel(PbStore** store, PbString* address);
void pbStoreDelCstr(PbStore** store, const char* address, int64_t length);
void pbStoreDelWcstr(PbStore** store, const wchar_t* address, int64_t length);
void pbStoreDelFormat(PbStore** store, PbString* format, ...);
void pbStoreDelFormatCstr(PbStore** store, const char* format, int64_t length, ...);
void pbStoreDelFormatWcstr(PbStore** store, const wchar_t* format, int64_t length, ...);

// By index.
New<PbString> pbStoreValueAt(PbStore* store, int64_t idx);
New<PbStore> pbStoreStoreAt(PbStore* store, int64_t idx);
int pbStoreHasValueAt(PbStore* store, int64_t idx);
int pbStoreHasStoreAt(PbStore* store, int64_t idx);
int pbStoreValueNullAt(PbStore* store, int64_t idx);
int pbStoreValueBoolAt(PbStore* store, int* out, int64_t idx);
int pbStoreValueIntAt(PbStore* store, int64_t* out, int64_t idx);
int pbStoreValueRealAt(PbStore* store, double* out, int64_t idx);
void pbStoreSetValueAt(PbStore** store, int64_t idx, PbString* value);
void pbStoreSetValueNullAt(PbStore** store, int64_t idx);
void pbStoreSetValueBoolAt(PbStore** store, int64_t idx, int b);
void pbStoreSetValueIntAt(PbStore** store, int64_t idx, int64_t i);
void pbStoreSetValueRealAt(PbStore** store, int64_t idx, double r);
void pbStoreSetStoreAt(PbStore** store, int64_t idx, PbStore* subStore);
void pbStoreDelAt(PbStore** store, int64_t idx);

// These make an array of a keyed store.
void pbStoreInsertValue(PbStore** store, int64_t idx, PbString* value);
void pbStoreInsertValueNull(PbStore** store, int64_t idx);
void pbStoreInsertValueBool(PbStore** store, int64_t idx, int b);
void pbStoreInsertValueInt(PbStore** store, int64_t idx, int64_t i);
void pbStoreInsertValueReal(PbStore** store, int64_t idx, double r);
void pbStoreInsertStore(PbStore** store, int64_t idx, PbStore* subStore);
void pbStorePrependValue(PbStore** store, PbString* value);
void pbStorePrependValueNull(PbStore** store);
void pbStorePrependValueBool(PbStore** store, int b);
void pbStorePrependValueInt(PbStore** store, int64_t i);
void pbStorePrependValueReal(PbStore** store, double r);
void pbStorePrependStore(PbStore** store, PbStore* subStore);
void pbStoreAppendValue(PbStore** store, PbString* value);
void pbStoreAppendValueNull(PbStore** store);
void pbStoreAppendValueBool(PbStore** store, int b);
void pbStoreAppendValueInt(PbStore** store, int64_t i);
void pbStoreAppendValueReal(PbStore** store, double r);
void pbStoreAppendStore(PbStore** store, PbStore* subStore);

New<PbLocation> pbStoreLocation(PbStore* store);
int pbStoreHasLocation(PbStore* store);
void pbStoreSetLocation(PbStore** store, PbLocation* loc);
void pbStoreDelLocation(PbStore** store);

New<PbStoreValue> pb___StoreValue(PbStore* store, PbString* address);
int pb___StoreHasValue(PbStore* store, PbString* address);
void pb___StoreSetValue(PbStore** store, PbString* address, PbStoreValue* value);
New<PbStoreValue> pb___StoreValueAt(PbStore* store, int64_t idx);
int pb___StoreHasValueAt(PbStore* store, int64_t idx);
void pb___StoreSetValueAt(PbStore** store, int64_t idx, PbStoreValue* value);
void pb___StoreInsertValue(PbStore** store, int64_t idx, PbStoreValue* value);
void pb___StorePrependValue(PbStore** store, PbStoreValue* value);
void pb___StoreAppendValue(PbStore** store, PbStoreValue* value);
}

namespace pb {
// For callers that are promised a store.
inline New<PbStore> orEmpty(New<PbStore> store) { return store.obj ? store : pbStoreCreate(); }

// The members of a store, for a range-for: for (const auto& member : pb::members(store))
// The range holds the store as it is now.
class MemberRange {
    Ref<PbStore> store;

public:
    struct Entry {
        Ref<PbString> address;
        Ref<PbString> value;  // null when the member is a store
        Ref<PbStore> store;   // null when the member is a value
    };

    struct Iterator {
        PbStore* store;
        int64_t index;

        Entry operator*() const {
            return {pbStoreAddressAt(store, index), pbStoreValueAt(store, index), pbStoreStoreAt(store, index)};
        }

        void operator++() { ++index; }

        bool operator==(const Iterator&) const = default;
    };

    explicit MemberRange(Ref<PbStore> store) : store(std::move(store)) {}

    Iterator begin() const { return {store, 0}; }

    Iterator end() const { return {store, pbStoreLength(store)}; }
};

inline MemberRange members(Ref<PbStore> store) { return MemberRange(std::move(store)); }

// For the Store function of a type: sets a member to a field of the record, unless that is an object that is absent, or
// a setting that has its default, which is written only when all are.
//     pb::put(&store, "name", opt->name);
//     pb::put(&store, "limit", opt->limit, includeDefaults);
//     pb::put(&store, "mode", opt->mode, includeDefaults, inModeToString);
inline void put(PbStore** store, const char* key, PbString* value) {
    if (value) pbStoreSetValueCstr(store, key, -1, value);
}

inline void put(PbStore** store, const char* key, PbStore* subStore) {
    if (subStore) pbStoreSetStoreCstr(store, key, -1, subStore);
}
template <class T>
requires std::is_arithmetic_v<T>

void put(PbStore** store, const char* key, T value) {
    if constexpr (std::same_as<T, bool>) pbStoreSetValueBoolCstr(store, key, -1, value);
    else if constexpr (std::integral<T>) pbStoreSetValueIntCstr(store, key, -1, value);
    else pbStoreSetValueRealCstr(store, key, -1, value);
}

template <class T> void put(PbStore** store, const char* key, const Setting<T>& setting, int all) {
    if (all || !setting.isDefault) put(store, key, setting.value);
}

template <class T, class Arg>
void put(PbStore** store, const char* key, const Setting<T>& setting, int all, New<PbString> (*toString)(Arg)) {
    if (all || !setting.isDefault) put(store, key, Ref(toString(setting.value)));
}

inline bool read(PbStore* store, const char* key, int64_t& value) {
    return pbStoreValueIntCstr(store, &value, key, -1);
}

inline bool read(PbStore* store, const char* key, double& value) {
    return pbStoreValueRealCstr(store, &value, key, -1);
}

inline bool read(PbStore* store, const char* key, bool& value) {
    int b = 0;
    bool isBool = pbStoreValueBoolCstr(store, &b, key, -1);
    value = b;
    return isBool;
}

inline bool read(PbStore* store, const char* key, Ref<PbString>& value) {
    value = pbStoreValueCstr(store, key, -1);
    return value != nullptr;
}

// For the Restore function: sets a field or setting to a member that is there, has its type, and is valid.
//     pb::take(store, "name", opt->name);
//     pb::take(store, "limit", opt->limit, [](int64_t limit) { return limit > 0; });
template <class Field> struct Plain { using Type = Field; };

template <class T> struct Plain<Setting<T>> { using Type = T; };

constexpr auto anyValue = [](const auto&) { return true; };

template <class Field, class Valid = decltype(anyValue)>
void take(PbStore* store, const char* key, Field& field, Valid valid = anyValue) {
    typename Plain<Field>::Type value;
    if (read(store, key, value) && valid(value)) field = value;
}

// The same for what has to be made of the text or store, unless that gives -1 or null.
//     pb::restore(store, "mode", opt->mode, inModeFromString);
//     pb::restore(store, "portRange", opt->portRange, inUdpPortRangeTryRestore);
template <class Field, class Made, class Source>
void restore(PbStore* store, const char* key, Field& field, Made (*make)(Source*)) {
    Ref<Source> source;
    if constexpr (std::same_as<Source, PbStore>) source = pbStoreStoreCstr(store, key, -1);
    else source = pbStoreValueCstr(store, key, -1);
    if (!source) return;
    typename Plain<Field>::Type value = make(source);
    if (isPresent(value)) field = value;
}
}  // namespace pb
