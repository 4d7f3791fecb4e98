/*
 * Wraps a tr::Value in an object, so that trStreamSetProperty can take values of several kinds
 * through one pointer type. The type of a creator's argument decides which kind is stored, and
 * valueOf lends it out for as long as the object lives.
 */
#include "tr/tr_property_value.h"
#include "tr/tr_inner.h"

struct TrPropertyValue : pb::Object<TrPropertyValue, tr___sort_TR_PROPERTY_VALUE> {
    tr::Value value;

    TrPropertyValue(const tr::Value& value) : value(value) {}
};
PB_DEFINE_TYPE(TrPropertyValue, trPropertyValue, tr, TR_PROPERTY_VALUE)

static New<TrPropertyValue> create(const tr::Value& value) { return pb::make<TrPropertyValue>(value); }

// The comparison makes a real bool, so that 5 is kept as true and not as the number 5.
New<TrPropertyValue> trPropertyValueCreateBool(int value) { return create(value != 0); }

New<TrPropertyValue> trPropertyValueCreateInt(int64_t value) { return create(value); }

New<TrPropertyValue> trPropertyValueCreateString(PbString* value) {
    PB_CHECK( value );
    return create(value);
}

New<TrPropertyValue> trPropertyValueCreateStore(PbStore* value) {
    PB_CHECK( value );
    return create(value);
}

New<TrPropertyValue> trPropertyValueCreateBuffer(PbBuffer* value) {
    PB_CHECK( value );
    return create(value);
}

const tr::Value& tr::valueOf(TrPropertyValue* value) { return value->value; }
