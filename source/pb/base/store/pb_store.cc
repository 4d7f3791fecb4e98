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

static PbStore* emptyStore;
static PbStore* emptyArray;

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

// The address of an array's member: its index, padded with zeros to as many digits as the last index has.
static pb::Text indexAddress(size_t idx, size_t length) {
    std::string text = std::to_string(idx);
    size_t width = std::to_string(length - 1).size();
    text.insert(0, width - text.size(), '0');
    return pb::Text(text);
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

void pbStoreSetHints(Ref<PbStore>* store, int64_t hints) {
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

void pbStoreClear(Ref<PbStore>* store) { PB_EDIT( store ).members.clear(); }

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
    pb::noteQuestion(store, text);
    if (!store->isArrayManaged()) return store->members.find(text);
    std::string_view digits = text;
    size_t idx = 0;
    size_t length = store->members.size();
    std::from_chars(digits.data(), digits.data() + digits.size(), idx);
    return idx < length && indexAddress(idx, length) == text ? &store->members[idx] : nullptr;
}

static const StoreMember& memberAt(PbStore* store, int64_t idx) {
    int64_t length = pbStoreLength(store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    return store->members[size_t(idx)];
}

static void setMember(Ref<PbStore>* store, PbString* address, StoreMember member) {
    PB_CHECK( pbStoreAddressOk( address ) );
    PbStore& edited = PB_EDIT( store );
    makeKeyed(edited);
    edited.members.set(pb::Text(address), std::move(member));
}

static void insertMember(Ref<PbStore>* store, int64_t idx, StoreMember member) {
    PbStore& edited = PB_EDIT( store );
    int64_t length = pbStoreLength(*store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx <= length );
    makeArray(edited);
    edited.members.insert(size_t(idx), std::move(member));
}

static void appendMember(Ref<PbStore>* store, StoreMember member) {
    PB_CHECK( store );
    insertMember(store, pbStoreLength(*store), std::move(member));
}

static void setMemberAt(Ref<PbStore>* store, int64_t idx, StoreMember member) {
    PbStore& edited = PB_EDIT( store );
    int64_t length = pbStoreLength(*store);
    if (edited.isArrayManaged() && (idx == -1 || idx == length)) {
        insertMember(store, pbIntMax(idx, 0), std::move(member));
        return;
    }
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    StoreMember& old = edited.members[size_t(idx)];
    member.address = std::move(old.address);
    old = std::move(member);
}

void pbStoreDel(Ref<PbStore>* store, PbString* address) {
    PB_CHECK( pbStoreAddressOk( address ) );
    PbStore& edited = PB_EDIT( store );
    makeKeyed(edited);
    edited.members.remove(pb::Text(address));
}

void pbStoreDelAt(Ref<PbStore>* store, int64_t idx) {
    PbStore& edited = PB_EDIT( store );
    int64_t length = pbStoreLength(*store);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < length );
    edited.members.remove(size_t(idx));
}

// Reading a member. These accept null, and treat it like a member of the wrong kind.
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

// Setting and inserting. The member is made before the store is edited, so a store that is put into itself is copied.
static StoreMember toMember(pb::StoreValue value) { return StoreMember(std::move(value)); }

static StoreMember toMember(PbStoreValue* value) {
    PB_CHECK( value );
    return StoreMember(value->value);
}

static StoreMember toMember(PbStore* subStore) {
    PB_CHECK( subStore );
    return StoreMember(subStore);
}

void pbStoreSetValue(Ref<PbStore>* store, PbString* address, PbString* value) {
    setMember(store, address, toMember(pb::textValue(value)));
}

void pbStoreSetValueNull(Ref<PbStore>* store, PbString* address) {
    setMember(store, address, toMember(pb::nullValue()));
}

void pbStoreSetValueBool(Ref<PbStore>* store, PbString* address, int b) {
    setMember(store, address, toMember(pb::boolValue(b)));
}

void pbStoreSetValueInt(Ref<PbStore>* store, PbString* address, int64_t i) {
    setMember(store, address, toMember(pb::intValue(i)));
}

void pbStoreSetValueReal(Ref<PbStore>* store, PbString* address, double r) {
    setMember(store, address, toMember(pb::realValue(r)));
}

void pbStoreSetStore(Ref<PbStore>* store, PbString* address, PbStore* subStore) {
    setMember(store, address, toMember(subStore));
}

void pb___StoreSetValue(Ref<PbStore>* store, PbString* address, PbStoreValue* value) {
    setMember(store, address, toMember(value));
}

void pbStoreSetValueAt(Ref<PbStore>* store, int64_t idx, PbString* value) {
    setMemberAt(store, idx, toMember(pb::textValue(value)));
}

void pbStoreSetValueNullAt(Ref<PbStore>* store, int64_t idx) { setMemberAt(store, idx, toMember(pb::nullValue())); }

void pbStoreSetValueBoolAt(Ref<PbStore>* store, int64_t idx, int b) {
    setMemberAt(store, idx, toMember(pb::boolValue(b)));
}

void pbStoreSetValueIntAt(Ref<PbStore>* store, int64_t idx, int64_t i) {
    setMemberAt(store, idx, toMember(pb::intValue(i)));
}

void pbStoreSetValueRealAt(Ref<PbStore>* store, int64_t idx, double r) {
    setMemberAt(store, idx, toMember(pb::realValue(r)));
}

void pbStoreSetStoreAt(Ref<PbStore>* store, int64_t idx, PbStore* subStore) {
    setMemberAt(store, idx, toMember(subStore));
}

void pb___StoreSetValueAt(Ref<PbStore>* store, int64_t idx, PbStoreValue* value) {
    setMemberAt(store, idx, toMember(value));
}

void pbStoreInsertValue(Ref<PbStore>* store, int64_t idx, PbString* value) {
    insertMember(store, idx, toMember(pb::textValue(value)));
}

void pbStoreInsertValueNull(Ref<PbStore>* store, int64_t idx) { insertMember(store, idx, toMember(pb::nullValue())); }

void pbStoreInsertValueBool(Ref<PbStore>* store, int64_t idx, int b) {
    insertMember(store, idx, toMember(pb::boolValue(b)));
}

void pbStoreInsertValueInt(Ref<PbStore>* store, int64_t idx, int64_t i) {
    insertMember(store, idx, toMember(pb::intValue(i)));
}

void pbStoreInsertValueReal(Ref<PbStore>* store, int64_t idx, double r) {
    insertMember(store, idx, toMember(pb::realValue(r)));
}

void pbStoreInsertStore(Ref<PbStore>* store, int64_t idx, PbStore* subStore) {
    insertMember(store, idx, toMember(subStore));
}

void pb___StoreInsertValue(Ref<PbStore>* store, int64_t idx, PbStoreValue* value) {
    insertMember(store, idx, toMember(value));
}

void pbStorePrependValue(Ref<PbStore>* store, PbString* value) {
    insertMember(store, 0, toMember(pb::textValue(value)));
}

void pbStorePrependValueNull(Ref<PbStore>* store) { insertMember(store, 0, toMember(pb::nullValue())); }

void pbStorePrependValueBool(Ref<PbStore>* store, int b) { insertMember(store, 0, toMember(pb::boolValue(b))); }

void pbStorePrependValueInt(Ref<PbStore>* store, int64_t i) { insertMember(store, 0, toMember(pb::intValue(i))); }

void pbStorePrependValueReal(Ref<PbStore>* store, double r) { insertMember(store, 0, toMember(pb::realValue(r))); }

void pbStorePrependStore(Ref<PbStore>* store, PbStore* subStore) { insertMember(store, 0, toMember(subStore)); }

void pb___StorePrependValue(Ref<PbStore>* store, PbStoreValue* value) { insertMember(store, 0, toMember(value)); }

void pbStoreAppendValue(Ref<PbStore>* store, PbString* value) { appendMember(store, toMember(pb::textValue(value))); }

void pbStoreAppendValueNull(Ref<PbStore>* store) { appendMember(store, toMember(pb::nullValue())); }

void pbStoreAppendValueBool(Ref<PbStore>* store, int b) { appendMember(store, toMember(pb::boolValue(b))); }

void pbStoreAppendValueInt(Ref<PbStore>* store, int64_t i) { appendMember(store, toMember(pb::intValue(i))); }

void pbStoreAppendValueReal(Ref<PbStore>* store, double r) { appendMember(store, toMember(pb::realValue(r))); }

void pbStoreAppendStore(Ref<PbStore>* store, PbStore* subStore) { appendMember(store, toMember(subStore)); }

void pb___StoreAppendValue(Ref<PbStore>* store, PbStoreValue* value) { appendMember(store, toMember(value)); }

New<PbLocation> pbStoreLocation(PbStore* store) {
    PB_CHECK( store );
    return store->place.get();
}

int pbStoreHasLocation(PbStore* store) {
    PB_CHECK( store );
    return store->place.location != nullptr;
}

void pbStoreSetLocation(Ref<PbStore>* store, PbLocation* loc) {
    PB_CHECK( loc );
    PB_EDIT( store ).place = {loc, 0, 0};
}

void pbStoreDelLocation(Ref<PbStore>* store) { PB_EDIT( store ).place = {}; }
