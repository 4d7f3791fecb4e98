#include "pb/base/store/pb_store.h"
#include <algorithm>
#include <charconv>
#include "pb/base/store/pb_store_members.h"
#include "pb/base/value/pb_flagset.h"
#include "pb/sys/pb_int.h"

using pb::StoreMember;

PB_DEFINE_FLAGS(pb, StoreHints, PB_NAME(PB_STORE_HINT_ARRAY), PB_NAME(PB_STORE_HINT_ARRAY_MANAGED));

int64_t pbStoreHintsNormalize(int64_t hints) {
    return hints & PB_STORE_HINT_ARRAY ? hints & (PB_STORE_HINT_ARRAY | PB_STORE_HINT_ARRAY_MANAGED) : 0;
}

PB_DEFINE_TYPE(PbStore, pbStore, pb, PB_STORE);

static PbStore *emptyStore, *emptyArray;

void pb___StoreStartup() {
    static PbStore* const store = pb::makeImmortal(pb::make<PbStore>());
    static PbStore* const array =
        pb::makeImmortal(pbStoreCreateWithHints(PB_STORE_HINT_ARRAY | PB_STORE_HINT_ARRAY_MANAGED));
    emptyStore = store;
    emptyArray = array;
}

void pb___StoreShutdown() {
    pb::drop(emptyStore);
    pb::drop(emptyArray);
}

New<PbStore> pbStoreCreate() { return New(emptyStore); }

New<PbStore> pbStoreCreateArray() { return New(emptyArray); }

New<PbStore> pbStoreCreateWithHints(int64_t hints) {
    Ref<PbStore> store = pb::make<PbStore>();
    store->hints = pbStoreHintsNormalize(hints);
    return store;
}

New<PbStore> pbStoreCreateFrom(PbStore* source) {
    PB_CHECK( source );
    return pb::make<PbStore>(*source);
}

int64_t pb___StoreAddressSkip(const uint32_t* chs, int64_t length) {
    PB_CHECK( chs || !length );
    return std::find_if_not(chs, chs + length, pb::isAddressChar) - chs;
}

int pbStoreAddressOk(PbString* address) {
    int64_t length = pbStringLength(address);
    return length > 0 && pb___StoreAddressSkip(pbStringBacking(address), length) == length;
}

// An index with as many digits as that of the last member.
static pb::Text indexAddress(size_t idx, size_t length) {
    std::string text = std::to_string(idx);
    return pb::Text(text.insert(0, std::to_string(length - 1).size() - text.size(), '0'));
}

static void makeKeyed(PbStore& store) {
    if (!store.isArrayManaged()) return;
    for (size_t idx = 0; idx < store.members.size(); ++idx)
        store.members[idx].address = indexAddress(idx, store.members.size());
    store.hints &= ~PB_STORE_HINT_ARRAY_MANAGED;
}

static void makeArray(PbStore& store) {
    if (store.isArrayManaged()) return;
    for (size_t idx = 0; idx < store.members.size(); ++idx) store.members[idx].address = {};
    store.hints |= PB_STORE_HINT_ARRAY | PB_STORE_HINT_ARRAY_MANAGED;
}

int64_t pbStoreHints(PbStore* store) {
    PB_CHECK( store );
    return store->hints;
}

void pbStoreSetHints(PbStore** store, int64_t hints) {
    PbStore& edited = PB_EDIT( store );
    int64_t normalized = pbStoreHintsNormalize(hints);
    if (normalized & PB_STORE_HINT_ARRAY_MANAGED) makeArray(edited);
    else makeKeyed(edited);
    edited.hints = normalized;
}

int64_t pbStoreLength(PbStore* store) {
    PB_CHECK( store );
    return int64_t(store->members.size());
}

void pbStoreClear(PbStore** store) { PB_EDIT( store ).members.clear(); }

New<PbString> pbStoreAddressAt(PbStore* store, int64_t idx) {
    int64_t length = pbStoreLength(store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    if (store->isArrayManaged()) return pb::string(indexAddress(size_t(idx), size_t(length)));
    return pb::string(store->members[size_t(idx)].address);
}

// Access to members, by address and by index.
static const StoreMember* memberOf(PbStore* store, PbString* address) {
    PB_CHECK( store );
    PB_CHECK( pbStoreAddressOk( address ) );
    pb::Text text(address);
    if (!store->isArrayManaged()) return store->members.find(text);
    std::string_view digits = text;
    size_t idx = 0, length = store->members.size();
    std::from_chars(digits.data(), digits.data() + digits.size(), idx);
    return idx < length && indexAddress(idx, length) == text ? &store->members[idx] : nullptr;
}

static const StoreMember& memberAt(PbStore* store, int64_t idx) {
    int64_t length = pbStoreLength(store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    return store->members[size_t(idx)];
}

static void setMember(PbStore** store, PbString* address, StoreMember member) {
    PB_CHECK( pbStoreAddressOk( address ) );
    PbStore& edited = PB_EDIT( store );
    makeKeyed(edited);
    edited.members.set(pb::Text(address), std::move(member));
}

static void insertMember(PbStore** store, int64_t idx, StoreMember member) {
    PbStore& edited = PB_EDIT( store );
    int64_t length = pbStoreLength(*store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx <= length );
    makeArray(edited);
    edited.members.insert(size_t(idx), std::move(member));
}

static void appendMember(PbStore** store, StoreMember member) {
    PB_CHECK( store );
    insertMember(store, pbStoreLength(*store), std::move(member));
}

static void setMemberAt(PbStore** store, int64_t idx, StoreMember member) {
    PbStore& edited = PB_EDIT( store );
    int64_t length = pbStoreLength(*store);
    if (edited.isArrayManaged() && (idx == -1 || idx == length))
        return insertMember(store, pbIntMax(idx, 0), std::move(member));
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    StoreMember& old = edited.members[size_t(idx)];
    member.address = std::move(old.address);
    old = std::move(member);
}

void pbStoreDel(PbStore** store, PbString* address) {
    PB_CHECK( pbStoreAddressOk( address ) );
    PbStore& edited = PB_EDIT( store );
    makeKeyed(edited);
    edited.members.remove(pb::Text(address));
}

void pbStoreDelAt(PbStore** store, int64_t idx) {
    PbStore& edited = PB_EDIT( store );
    int64_t length = pbStoreLength(*store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    edited.members.remove(size_t(idx));
}

// What is read of a member: of none, as of the other kind of member, nothing.
static bool isValue(const StoreMember* member) { return member && !member->nested; }

static std::string_view textOf(const StoreMember* member) {
    return isValue(member) ? std::string_view(member->value.text) : "";
}

static bool isNull(const StoreMember* member) {
    return isValue(member) && member->value.hints & PB___STORE_VALUE_HINT_NULL;
}

static New<PbString> stringOf(const StoreMember* member) {
    return isValue(member) ? pb::string(textOf(member)) : nullptr;
}

static New<PbStoreValue> valueOf(const StoreMember* member) {
    return isValue(member) ? pb::make<PbStoreValue>(member->value) : nullptr;
}

static New<PbStore> storeOf(const StoreMember* member) { return member ? New<PbStore>(member->nested) : nullptr; }

int pbStoreHasAddress(PbStore* store, PbString* address) { return memberOf(store, address) != nullptr; }

New<PbString> pbStoreValue(PbStore* store, PbString* address) { return stringOf(memberOf(store, address)); }

int pbStoreValueNull(PbStore* store, PbString* address) { return isNull(memberOf(store, address)); }

int pbStoreValueBool(PbStore* store, int* out, PbString* address) {
    return pb::readBool(textOf(memberOf(store, address)), out);
}

int pbStoreValueInt(PbStore* store, int64_t* out, PbString* address) {
    return pb::readInt(textOf(memberOf(store, address)), out);
}

int pbStoreValueReal(PbStore* store, double* out, PbString* address) {
    return pb::readReal(textOf(memberOf(store, address)), out);
}

int pbStoreHasValue(PbStore* store, PbString* address) { return isValue(memberOf(store, address)); }

New<PbStore> pbStoreStore(PbStore* store, PbString* address) { return storeOf(memberOf(store, address)); }

int pbStoreHasStore(PbStore* store, PbString* address) { return Ref(pbStoreStore(store, address)) != nullptr; }

New<PbStoreValue> pb___StoreValue(PbStore* store, PbString* address) { return valueOf(memberOf(store, address)); }

int pb___StoreHasValue(PbStore* store, PbString* address) { return pbStoreHasValue(store, address); }

New<PbString> pbStoreValueAt(PbStore* store, int64_t idx) { return stringOf(&memberAt(store, idx)); }

New<PbStore> pbStoreStoreAt(PbStore* store, int64_t idx) { return storeOf(&memberAt(store, idx)); }

int pbStoreHasValueAt(PbStore* store, int64_t idx) { return isValue(&memberAt(store, idx)); }

int pbStoreHasStoreAt(PbStore* store, int64_t idx) { return !isValue(&memberAt(store, idx)); }

int pbStoreValueNullAt(PbStore* store, int64_t idx) { return isNull(&memberAt(store, idx)); }

int pbStoreValueBoolAt(PbStore* store, int* out, int64_t idx) {
    const StoreMember& member = memberAt(store, idx);
    return isValue(&member) && pb::readBool(member.value.text, out);
}

int pbStoreValueIntAt(PbStore* store, int64_t* out, int64_t idx) {
    const StoreMember& member = memberAt(store, idx);
    return isValue(&member) && pb::readInt(member.value.text, out);
}

int pbStoreValueRealAt(PbStore* store, double* out, int64_t idx) {
    const StoreMember& member = memberAt(store, idx);
    return isValue(&member) && pb::readReal(member.value.text, out);
}

New<PbStoreValue> pb___StoreValueAt(PbStore* store, int64_t idx) { return valueOf(&memberAt(store, idx)); }

int pb___StoreHasValueAt(PbStore* store, int64_t idx) { return pbStoreHasValueAt(store, idx); }

// The functions that set and insert, for each thing that a member can be made from.
static StoreMember made(pb::StoreValue value) { return StoreMember(std::move(value)); }

static StoreMember made(PbStoreValue* value) {
    PB_CHECK( value );
    return StoreMember(value->value);
}

static StoreMember made(PbStore* subStore) {
    PB_CHECK( subStore );
    return StoreMember(subStore);
}

#define SETTERS(prefix, Kind, source, ...)                                                                           \
    void prefix##Set##Kind(PbStore** store, PbString* address __VA_OPT__(, ) __VA_ARGS__) {                          \
        setMember(store, address, made(source));                                                                     \
    }                                                                                                                \
    void prefix##Set##Kind##At(PbStore** store, int64_t idx __VA_OPT__(, ) __VA_ARGS__) {                            \
        setMemberAt(store, idx, made(source));                                                                       \
    }                                                                                                                \
    void prefix##Insert##Kind(PbStore** store, int64_t idx __VA_OPT__(, ) __VA_ARGS__) {                             \
        insertMember(store, idx, made(source));                                                                      \
    }                                                                                                                \
    void prefix##Prepend##Kind(PbStore** store __VA_OPT__(, ) __VA_ARGS__) { insertMember(store, 0, made(source)); } \
    void prefix##Append##Kind(PbStore** store __VA_OPT__(, ) __VA_ARGS__) { appendMember(store, made(source)); }
SETTERS(pbStore, Value, pb::textValue(value), PbString* value)
SETTERS(pbStore, ValueNull, pb::nullValue())
SETTERS(pbStore, ValueBool, pb::boolValue(b), int b)
SETTERS(pbStore, ValueInt, pb::intValue(i), int64_t i)
SETTERS(pbStore, ValueReal, pb::realValue(r), double r)
SETTERS(pbStore, Store, subStore, PbStore* subStore)
SETTERS(pb___Store, Value, value, PbStoreValue* value)

// The variants of the functions by address, which may take something before it, or a value behind it.
#define ADDRESSED(Result, name, Store, ...)                                                                           \
    Result name##Cstr(Store store __VA_OPT__(, __VA_ARGS__ out), const char* address, int64_t length) {               \
        return name(store __VA_OPT__(, out), Ref(pbStringCreateFromCstr(address, length)));                           \
    }                                                                                                                 \
    Result name##Wcstr(Store store __VA_OPT__(, __VA_ARGS__ out), const wchar_t* address, int64_t length) {           \
        return name(store __VA_OPT__(, out), Ref(pbStringCreateFromWcstr(address, length)));                          \
    }                                                                                                                 \
    Result name##Format(Store store __VA_OPT__(, __VA_ARGS__ out), PbString* format, ...) {                           \
        Ref<PbString> address;                                                                                        \
        PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));                                \
        return name(store __VA_OPT__(, out), address);                                                                \
    }                                                                                                                 \
    Result name##FormatCstr(Store store __VA_OPT__(, __VA_ARGS__ out), const char* format, int64_t length, ...) {     \
        Ref<PbString> address;                                                                                        \
        PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));                    \
        return name(store __VA_OPT__(, out), address);                                                                \
    }                                                                                                                 \
    Result name##FormatWcstr(Store store __VA_OPT__(, __VA_ARGS__ out), const wchar_t* format, int64_t length, ...) { \
        Ref<PbString> address;                                                                                        \
        PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));                   \
        return name(store __VA_OPT__(, out), address);                                                                \
    }
ADDRESSED(int, pbStoreHasAddress, PbStore*)
ADDRESSED(New<PbString>, pbStoreValue, PbStore*)
ADDRESSED(int, pbStoreValueNull, PbStore*)
ADDRESSED(int, pbStoreValueBool, PbStore*, int*)
ADDRESSED(int, pbStoreValueInt, PbStore*, int64_t*)
ADDRESSED(int, pbStoreValueReal, PbStore*, double*)
ADDRESSED(int, pbStoreHasValue, PbStore*)
ADDRESSED(New<PbStore>, pbStoreStore, PbStore*)
ADDRESSED(int, pbStoreHasStore, PbStore*)
ADDRESSED(void, pbStoreSetValueNull, PbStore**)
ADDRESSED(void, pbStoreDel, PbStore**)

#define ADDRESSED_WITH_VALUE(name, Value)                                                                         \
    void name##Cstr(PbStore** store, const char* address, int64_t length, Value value) {                          \
        name(store, Ref(pbStringCreateFromCstr(address, length)), value);                                         \
    }                                                                                                             \
    void name##Wcstr(PbStore** store, const wchar_t* address, int64_t length, Value value) {                      \
        name(store, Ref(pbStringCreateFromWcstr(address, length)), value);                                        \
    }                                                                                                             \
    void name##Format(PbStore** store, PbString* format, Value value, ...) {                                      \
        PB_WITH_ARGS(value, name(store, Ref(pbStringCreateFromFormatArgList(format, args)), value));              \
    }                                                                                                             \
    void name##FormatCstr(PbStore** store, const char* format, int64_t length, Value value, ...) {                \
        PB_WITH_ARGS(value, name(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)), value));  \
    }                                                                                                             \
    void name##FormatWcstr(PbStore** store, const wchar_t* format, int64_t length, Value value, ...) {            \
        PB_WITH_ARGS(value, name(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)), value)); \
    }
ADDRESSED_WITH_VALUE(pbStoreSetValue, PbString*)
ADDRESSED_WITH_VALUE(pbStoreSetValueBool, int)
ADDRESSED_WITH_VALUE(pbStoreSetValueInt, int64_t)
ADDRESSED_WITH_VALUE(pbStoreSetValueReal, double)
ADDRESSED_WITH_VALUE(pbStoreSetStore, PbStore*)

New<PbLocation> pbStoreLocation(PbStore* store) {
    PB_CHECK( store );
    return store->place.get();
}

int pbStoreHasLocation(PbStore* store) {
    PB_CHECK( store );
    return store->place.location != nullptr;
}

void pbStoreSetLocation(PbStore** store, PbLocation* loc) {
    PB_CHECK( loc );
    PB_EDIT( store ).place = {loc, 0, 0};
}

void pbStoreDelLocation(PbStore** store) { PB_EDIT( store ).place = {}; }
