// A value for trStreamSetProperty. It never changes, so any thread may read it.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbStore;

extern "C" {
PB_TYPE(TrPropertyValue, trPropertyValue, tr, TR_PROPERTY_VALUE);
New<TrPropertyValue> trPropertyValueCreateBool(int value);
New<TrPropertyValue> trPropertyValueCreateInt(int64_t value);
New<TrPropertyValue> trPropertyValueCreateString(PbString* value);
New<TrPropertyValue> trPropertyValueCreateStore(PbStore* value);
New<TrPropertyValue> trPropertyValueCreateBuffer(PbBuffer* value);
}
