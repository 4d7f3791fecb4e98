// A tree of named texts, in which all types save their options and their state. Each member of a store has an address
// (its name) and is either a value or another store. A value is a text, with a hint at the type that it was made from.
// As with every value (see pb_object.h), any thread may read it, and a function that changes it first replaces the
// caller's reference by a copy if others hold it too.
//
// A store is keyed or an array. A keyed store keeps its members in the order of their addresses. An array keeps them in
// the order given, and the address of each is its index, padded with zeros to the width of the last: "00" to "10" for
// eleven members. Inserting turns a keyed store into an array, whose members lose their addresses. Setting or deleting
// by address turns an array into a keyed store, whose members keep the addresses that they had then.
//
// Each function that takes an address has variants that take it as UTF-8 (Cstr) or wide text (Wcstr), with its length
// or -1, or make it from a format (pb_format.h), whose arguments come last.
//
// These end the process: a null store, value or out, an address that fails pbStoreAddressOk, and an index that no
// member has. So test an address that comes from outside first.
#pragma once
#include "pb/base/store/pb_store_reading.h"
#include "pb/base/value/pb_vector.h"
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

// Normalize drops unknown bits, and ARRAY_MANAGED without ARRAY. The text of hints is their names, joined by "|".
int64_t pbStoreHintsNormalize(int64_t hints);
int64_t pbStoreHintsFromString(PbString* pbs);
New<PbString> pbStoreHintsToString(int64_t hints);

// An address consists of one or more ASCII letters, digits, ".", "_" and "-". Skip counts those at the start of a text.
int pbStoreAddressOk(PbString* address);
int64_t pb___StoreAddressSkip(const uint32_t* chs, int64_t length);

// Create returns an empty keyed store, and CreateArray an empty array. Everybody shares these two.
New<PbStore> pbStoreCreate();
New<PbStore> pbStoreCreateArray();
New<PbStore> pbStoreCreateWithHints(int64_t hints);
New<PbStore> pbStoreCreateFrom(PbStore* source);

// Setting or clearing ARRAY_MANAGED turns the store into an array or a keyed store, as described above.
int64_t pbStoreHints(PbStore* store);
void pbStoreSetHints(Ref<PbStore>* store, int64_t hints);

int64_t pbStoreLength(PbStore* store);
void pbStoreClear(Ref<PbStore>* store);  // keeps the hints and the location
New<PbString> pbStoreAddressAt(PbStore* store, int64_t idx);

// Whether there is a member of either kind.
int pbStoreHasAddress(PbStore* store, PbString* address);
int pbStoreHasAddressCstr(PbStore* store, const char* address, int64_t length);
int pbStoreHasAddressWcstr(PbStore* store, const wchar_t* address, int64_t length);
int pbStoreHasAddressFormat(PbStore* store, PbString* format, ...);
int pbStoreHasAddressFormatCstr(PbStore* store, const char* format, int64_t length, ...);
int pbStoreHasAddressFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

// These return the text of a value, whatever its hint, or null if the member is absent or a store. The text of a value
// that was set with SetValueNull is empty.
New<PbString> pbStoreValue(PbStore* store, PbString* address);
New<PbString> pbStoreValueCstr(PbStore* store, const char* address, int64_t length);
New<PbString> pbStoreValueWcstr(PbStore* store, const wchar_t* address, int64_t length);
New<PbString> pbStoreValueFormat(PbStore* store, PbString* format, ...);
New<PbString> pbStoreValueFormatCstr(PbStore* store, const char* format, int64_t length, ...);
New<PbString> pbStoreValueFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

// Whether the member is a value with the hint "null". False if it is absent.
int pbStoreValueNull(PbStore* store, PbString* address);
int pbStoreValueNullCstr(PbStore* store, const char* address, int64_t length);
int pbStoreValueNullWcstr(PbStore* store, const wchar_t* address, int64_t length);
int pbStoreValueNullFormat(PbStore* store, PbString* format, ...);
int pbStoreValueNullFormatCstr(PbStore* store, const char* format, int64_t length, ...);
int pbStoreValueNullFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...);

// ValueBool, ValueInt and ValueReal read the text of a value, whatever its hint, with the syntax of
// pbFormatTryDecodeInt and its kin. An integer may have a prefix such as 0x, and a number will do for a truth value. If
// the member is absent or a store, or not all of its text can be read, they return false and set out to 0, -1 and 0.0
// respectively.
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

// These return null if the member is absent or a value.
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

// The setters add the member, or replace the one with this address, be that a value or a store.
void pbStoreSetValue(Ref<PbStore>* store, PbString* address, PbString* value);
void pbStoreSetValueCstr(Ref<PbStore>* store, const char* address, int64_t length, PbString* value);
void pbStoreSetValueWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, PbString* value);
void pbStoreSetValueFormat(Ref<PbStore>* store, PbString* format, PbString* value, ...);
void pbStoreSetValueFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, PbString* value, ...);
void pbStoreSetValueFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, PbString* value, ...);

void pbStoreSetValueNull(Ref<PbStore>* store, PbString* address);
void pbStoreSetValueNullCstr(Ref<PbStore>* store, const char* address, int64_t length);
void pbStoreSetValueNullWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length);
void pbStoreSetValueNullFormat(Ref<PbStore>* store, PbString* format, ...);
void pbStoreSetValueNullFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, ...);
void pbStoreSetValueNullFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, ...);

void pbStoreSetValueBool(Ref<PbStore>* store, PbString* address, int b);
void pbStoreSetValueBoolCstr(Ref<PbStore>* store, const char* address, int64_t length, int b);
void pbStoreSetValueBoolWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, int b);
void pbStoreSetValueBoolFormat(Ref<PbStore>* store, PbString* format, int b, ...);
void pbStoreSetValueBoolFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, int b, ...);
void pbStoreSetValueBoolFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, int b, ...);

void pbStoreSetValueInt(Ref<PbStore>* store, PbString* address, int64_t i);
void pbStoreSetValueIntCstr(Ref<PbStore>* store, const char* address, int64_t length, int64_t i);
void pbStoreSetValueIntWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, int64_t i);
void pbStoreSetValueIntFormat(Ref<PbStore>* store, PbString* format, int64_t i, ...);
void pbStoreSetValueIntFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, int64_t i, ...);
void pbStoreSetValueIntFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, int64_t i, ...);

// A real is kept as text with six digits after the point. Further digits are lost.
void pbStoreSetValueReal(Ref<PbStore>* store, PbString* address, double r);
void pbStoreSetValueRealCstr(Ref<PbStore>* store, const char* address, int64_t length, double r);
void pbStoreSetValueRealWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, double r);
void pbStoreSetValueRealFormat(Ref<PbStore>* store, PbString* format, double r, ...);
void pbStoreSetValueRealFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, double r, ...);
void pbStoreSetValueRealFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, double r, ...);

void pbStoreSetStore(Ref<PbStore>* store, PbString* address, PbStore* subStore);
void pbStoreSetStoreCstr(Ref<PbStore>* store, const char* address, int64_t length, PbStore* subStore);
void pbStoreSetStoreWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, PbStore* subStore);
void pbStoreSetStoreFormat(Ref<PbStore>* store, PbString* format, PbStore* subStore, ...);
void pbStoreSetStoreFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, PbStore* subStore, ...);
void pbStoreSetStoreFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, PbStore* subStore, ...);

// An absent member is no error.
void pbStoreDel(Ref<PbStore>* store, PbString* address);
void pbStoreDelCstr(Ref<PbStore>* store, const char* address, int64_t length);
void pbStoreDelWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length);
void pbStoreDelFormat(Ref<PbStore>* store, PbString* format, ...);
void pbStoreDelFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, ...);
void pbStoreDelFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, ...);

// Reading by index, in either kind of store. The results are as above, except that out is left alone if the member is a
// store.
New<PbString> pbStoreValueAt(PbStore* store, int64_t idx);
New<PbStore> pbStoreStoreAt(PbStore* store, int64_t idx);
int pbStoreHasValueAt(PbStore* store, int64_t idx);
int pbStoreHasStoreAt(PbStore* store, int64_t idx);
int pbStoreValueNullAt(PbStore* store, int64_t idx);
int pbStoreValueBoolAt(PbStore* store, int* out, int64_t idx);
int pbStoreValueIntAt(PbStore* store, int64_t* out, int64_t idx);
int pbStoreValueRealAt(PbStore* store, double* out, int64_t idx);

// These replace a member, which keeps its address. In an array, an idx of -1 prepends, and the length appends.
void pbStoreSetValueAt(Ref<PbStore>* store, int64_t idx, PbString* value);
void pbStoreSetValueNullAt(Ref<PbStore>* store, int64_t idx);
void pbStoreSetValueBoolAt(Ref<PbStore>* store, int64_t idx, int b);
void pbStoreSetValueIntAt(Ref<PbStore>* store, int64_t idx, int64_t i);
void pbStoreSetValueRealAt(Ref<PbStore>* store, int64_t idx, double r);
void pbStoreSetStoreAt(Ref<PbStore>* store, int64_t idx, PbStore* subStore);

void pbStoreDelAt(Ref<PbStore>* store, int64_t idx);

// These turn a keyed store into an array. Insert puts the member before idx, which may be anything from 0 to the
// length.
void pbStoreInsertValue(Ref<PbStore>* store, int64_t idx, PbString* value);
void pbStoreInsertValueNull(Ref<PbStore>* store, int64_t idx);
void pbStoreInsertValueBool(Ref<PbStore>* store, int64_t idx, int b);
void pbStoreInsertValueInt(Ref<PbStore>* store, int64_t idx, int64_t i);
void pbStoreInsertValueReal(Ref<PbStore>* store, int64_t idx, double r);
void pbStoreInsertStore(Ref<PbStore>* store, int64_t idx, PbStore* subStore);
void pbStorePrependValue(Ref<PbStore>* store, PbString* value);
void pbStorePrependValueNull(Ref<PbStore>* store);
void pbStorePrependValueBool(Ref<PbStore>* store, int b);
void pbStorePrependValueInt(Ref<PbStore>* store, int64_t i);
void pbStorePrependValueReal(Ref<PbStore>* store, double r);
void pbStorePrependStore(Ref<PbStore>* store, PbStore* subStore);
void pbStoreAppendValue(Ref<PbStore>* store, PbString* value);
void pbStoreAppendValueNull(Ref<PbStore>* store);
void pbStoreAppendValueBool(Ref<PbStore>* store, int b);
void pbStoreAppendValueInt(Ref<PbStore>* store, int64_t i);
void pbStoreAppendValueReal(Ref<PbStore>* store, double r);
void pbStoreAppendStore(Ref<PbStore>* store, PbStore* subStore);

// Where the store stood in the text that it was decoded from, for error messages; null if that is unknown. Locations
// and hints take part when stores are compared.
New<PbLocation> pbStoreLocation(PbStore* store);
int pbStoreHasLocation(PbStore* store);
void pbStoreSetLocation(Ref<PbStore>* store, PbLocation* loc);
void pbStoreDelLocation(Ref<PbStore>* store);

// The same functions for a value together with its hints and location (pb_store_value.h). The getters return null if
// the member is absent or a store.
New<PbStoreValue> pb___StoreValue(PbStore* store, PbString* address);
int pb___StoreHasValue(PbStore* store, PbString* address);
void pb___StoreSetValue(Ref<PbStore>* store, PbString* address, PbStoreValue* value);
New<PbStoreValue> pb___StoreValueAt(PbStore* store, int64_t idx);
int pb___StoreHasValueAt(PbStore* store, int64_t idx);
void pb___StoreSetValueAt(Ref<PbStore>* store, int64_t idx, PbStoreValue* value);
void pb___StoreInsertValue(Ref<PbStore>* store, int64_t idx, PbStoreValue* value);
void pb___StorePrependValue(Ref<PbStore>* store, PbStoreValue* value);
void pb___StoreAppendValue(Ref<PbStore>* store, PbStoreValue* value);
}

namespace pb {
// The store, or an empty one in place of null.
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

// pb::put is for the Store function of a type: it writes one field of the record, or the text or store that a function
// makes of it. A null object is left out. So is a pb::Setting that has its default, unless includeDefaults is set.
//     pb::put(&store, "name", opt->name);
//     pb::put(&store, "limit", opt->limit, includeDefaults);
//     pb::put(&store, "mode", opt->mode, includeDefaults, inModeToString);
//     pb::put(&store, "portRange", opt->portRange, inUdpPortRangeStore);
inline void put(Ref<PbStore>* store, const char* key, PbString* value) {
    if (value) pbStoreSetValueCstr(store, key, -1, value);
}

inline void put(Ref<PbStore>* store, const char* key, PbStore* subStore) {
    if (subStore) pbStoreSetStoreCstr(store, key, -1, subStore);
}

template <class T>
concept Arithmetic = std::is_arithmetic_v<T>;

template <Arithmetic T> void put(Ref<PbStore>* store, const char* key, T value) {
    if constexpr (std::same_as<T, bool>) pbStoreSetValueBoolCstr(store, key, -1, value);
    else if constexpr (std::integral<T>) pbStoreSetValueIntCstr(store, key, -1, value);
    else pbStoreSetValueRealCstr(store, key, -1, value);
}

template <class T> void put(Ref<PbStore>* store, const char* key, const Setting<T>& setting, int includeDefaults) {
    if (includeDefaults || !setting.isDefault) put(store, key, setting.value);
}

template <class T, class Arg>
void put(Ref<PbStore>* store, const char* key, const Setting<T>& setting, int includeDefaults,
         New<PbString> (*toString)(Arg)) {
    if (includeDefaults || !setting.isDefault) put(store, key, Ref(toString(setting.value)));
}

// Here a number that is absent, which holds -1, is left out too.
template <class Field, class Made, class Source>
void put(Ref<PbStore>* store, const char* key, const Field& field, New<Made> (*make)(Source)) {
    if (isPresent(field)) put(store, key, Ref(make(field)));
}

// pb::read returns whether the member is a value that can be read as this type. It overwrites value in either case.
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

// The type of a field, or of the value in it if the field is a pb::Setting.
template <class Field> struct Plain { using Type = Field; };

template <class T> struct Plain<Setting<T>> { using Type = T; };

constexpr auto anyValue = [](const auto&) { return true; };

// pb::take is for the Restore function of a type: it sets a field or setting from a member. The field is left alone if
// the member is absent, cannot be read as the field's type, or fails the test.
//     pb::take(store, "name", opt->name);
//     pb::take(store, "limit", opt->limit, [](int64_t limit) { return limit > 0; });
template <class Field, class Valid = decltype(anyValue)>
void take(PbStore* store, const char* key, Field& field, Valid valid = anyValue) {
    typename Plain<Field>::Type value;
    bool isTaken = read(store, key, value) && valid(value);
    if (isTaken) field = value;
    pb___StoreReadingResultCstr(store, key, -1, isTaken);
}

// Like take, for a field that a function makes from the member's text or store. The field is also left alone if that
// function returns -1 or null.
//     pb::restore(store, "mode", opt->mode, inModeFromString);
//     pb::restore(store, "portRange", opt->portRange, inUdpPortRangeTryRestore);
template <class Field, class Made, class Source>
void restore(PbStore* store, const char* key, Field& field, Made (*make)(Source*)) {
    Ref<Source> source;
    if constexpr (std::same_as<Source, PbStore>) source = pbStoreStoreCstr(store, key, -1);
    else source = pbStoreValueCstr(store, key, -1);
    bool isTaken = false;
    if (source) {
        typename Plain<Field>::Type value = make(source);
        isTaken = isPresent(value);
        if (isTaken) field = value;
    }
    pb___StoreReadingResultCstr(store, key, -1, isTaken);
}

// The same for a field that is a list. storeEach gives an array with the text or store that a function makes of each
// element, and restoreEach goes the way back, into a vector or a range-for. It skips what the function can't read.
//     pb::put(&store, "entries", Ref(pb::storeEach(opt->entries, inFilterEntryStore)));
//     opt->entries = pb::restoreEach(store, "entries", inFilterEntryTryRestore);
template <class T, class Made> New<PbStore> storeEach(Ref<PbVector> list, New<Made> (*make)(T*)) {
    Ref<PbStore> array = pbStoreCreateArray();
    for (T* element : elements<T>(std::move(list))) {
        Ref<Made> made = make(element);
        if constexpr (std::same_as<Made, PbStore>) pbStoreAppendStore(&array, made);
        else pbStoreAppendValue(&array, made);
    }
    return array;
}

template <class T, class Source> Elements<T> restoreEach(PbStore* store, New<T> (*tryMake)(Source*)) {
    PB_CHECK( store );
    Ref<PbVector> list = pbVectorCreate();
    for (const auto& member : members(store)) {
        Ref<Source> source;
        if constexpr (std::same_as<Source, PbStore>) source = member.store;
        else source = member.value;
        Ref<T> element = source ? tryMake(source) : nullptr;
        if (element) pbVectorAppendObj(&list, reinterpret_cast<PbObj*>(static_cast<T*>(element)));
        pb___StoreReadingResult(store, member.address, element != nullptr);
    }
    return elements<T>(list);
}

template <class T, class Source> Elements<T> restoreEach(PbStore* store, const char* key, New<T> (*tryMake)(Source*)) {
    Ref<PbStore> list = pbStoreStoreCstr(store, key, -1);
    pb___StoreReadingResultCstr(store, key, -1, list != nullptr);
    return restoreEach(Ref(orEmpty(list)), tryMake);
}
}  // namespace pb
