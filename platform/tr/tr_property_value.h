// A value that a stream shows under a name.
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
