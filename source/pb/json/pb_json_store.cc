/*
 * Converts whole trees between stores and JSON values, in both directions by recursion over the
 * members in their order. Containers are built anew and filled directly through their member
 * lists, which is allowed because nobody else holds them yet. Scalars pass through a pair of
 * helpers that translate the hints of a store value into a JSON type and back, and locations are
 * carried along.
 */
#include "pb/json/pb_json_store.h"
#include "pb/base/store/pb_store_members.h"
#include "pb/json/pb_json_members.h"

using pb::JsonMember;
using pb::JsonScalar;
using pb::StoreMember;
using pb::StoreValue;

// The first letter is enough to tell the words apart, since a number starts with a digit or a
// minus sign. Only the text and the flags are set here; the number itself is parsed when a
// PbJsonValue is made of the scalar. So 1.5 is marked as real and 42 as integer.
static JsonScalar scalarOf(const StoreValue& value) {
    std::string word;
    if (!pb::appendWord(word, value)) return JsonScalar(PB_JSON_TYPE_STRING, value.text, value.place);
    switch (word[0]) {
        case 'n': return JsonScalar(PB_JSON_TYPE_NULL, {}, value.place);
        case 'f': return JsonScalar(PB_JSON_TYPE_FALSE, {}, value.place);
        case 't': return JsonScalar(PB_JSON_TYPE_TRUE, {}, value.place);
    }
    JsonScalar number(PB_JSON_TYPE_NUMBER, pb::Text(word), value.place);
    number.valueIsReal = word.find('.') != word.npos;
    number.valueIsInt = !number.valueIsReal;
    return number;
}

New<PbJsonValue> pbJsonConvertFromStore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbJsonValue> value = store->isArray() ? pbJsonValueCreateArray() : pbJsonValueCreateObject();
    for (const StoreMember& member : store->members) {
        JsonMember& converted = value->members.append();
        // Items of a JSON array get no name, so their store addresses are not taken over.
        if (!store->isArray()) converted.address = member.address;
        if (member.nested) converted.nested = pbJsonConvertFromStore(member.nested);
        else converted.value = scalarOf(member.value);
    }
    value->members.trim();
    value->place = store->place;
    return value;
}

// Moves the text out of the scalar, so the caller must own it. The order counts: integers come
// first, then a real whose text is canonical and can be kept unchanged, and only then one that
// must be parsed and written anew. A number such as 1e5 passes all tests and ends as plain text.
static StoreValue valueOf(JsonScalar& scalar) {
    int64_t i;
    double r;
    if (scalar.type == PB_JSON_TYPE_NULL) return pb::nullValue();
    if (scalar.type <= PB_JSON_TYPE_TRUE) return pb::boolValue(scalar.type == PB_JSON_TYPE_TRUE);
    if (scalar.type == PB_JSON_TYPE_STRING) return {0, std::move(scalar.text), {}};
    if (scalar.valueIsInt && pb::readInt(scalar.text, &i, 10)) return pb::intValue(i);
    if (pb::isCanonicalReal(scalar.text)) return {PB___STORE_VALUE_HINT_REAL, std::move(scalar.text), {}};
    if (scalar.valueIsReal && pb::readReal(scalar.text, &r, 10)) return pb::realValue(r);
    return {0, std::move(scalar.text), {}};
}

StoreValue pb::storeValueOf(JsonScalar scalar) {
    // The leading colons select the function above; inside this namespace the plain name would
    // find pb::valueOf, which takes a JSON member.
    StoreValue value = ::valueOf(scalar);
    value.place = std::move(scalar.place);
    return value;
}

New<PbStore> pbJsonConvertToStore(PbJsonValue* value) {
    PB_CHECK( value );
    PB_CHECK( pbJsonValueIsObject( value ) || pbJsonValueIsArray( value ) );
    Ref<PbStore> store = pb::createStore(value->type);
    for (const JsonMember& member : value->members) {
        // An unsuitable name drops the member together with everything nested in it.
        if (!value->isArray() && !pb::isAddress(member.address)) continue;
        StoreMember& converted = store->members.append();
        converted.address = member.address;
        if (!member.nested) converted.value = pb::storeValueOf(member.value);
        else if (member.nested->type < PB_JSON_TYPE_OBJECT) converted.value = pb::storeValueOf(*member.nested);
        else converted.nested = pbJsonConvertToStore(member.nested);
    }
    store->members.trim();
    store->place = value->place;
    return store;
}

New<PbStore> pb::createStore(int64_t jsonType) {
    bool isArray = jsonType == PB_JSON_TYPE_ARRAY;
    return pbStoreCreateWithHints(isArray ? PB_STORE_HINT_ARRAY | PB_STORE_HINT_ARRAY_MANAGED : 0);
}
