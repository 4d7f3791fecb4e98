// Plain values as objects, for containers. They never change.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbBoxedBool, pbBoxedBool, pb, PB_BOXED_BOOL);
New<PbBoxedBool> pbBoxedBoolCreate(int value);  // one of two shared objects
int pbBoxedBoolValue(PbBoxedBool* box);

PB_TYPE(PbBoxedInt, pbBoxedInt, pb, PB_BOXED_INT);
New<PbBoxedInt> pbBoxedIntCreate(int64_t value);
int64_t pbBoxedIntValue(PbBoxedInt* box);

PB_TYPE(PbBoxedReal, pbBoxedReal, pb, PB_BOXED_REAL);
New<PbBoxedReal> pbBoxedRealCreate(double value);
double pbBoxedRealValue(PbBoxedReal* box);

PB_TYPE(PbBoxedNull, pbBoxedNull, pb, PB_BOXED_NULL);
New<PbBoxedNull> pbBoxedNullCreate();  // the same object each time

PB_TYPE(PbBoxedUnique, pbBoxedUnique, pb, PB_BOXED_UNIQUE);
New<PbBoxedUnique> pbBoxedUniqueCreate();  // equal to no other object

PB_TYPE(PbBoxedPointer, pb___BoxedPointer, pb, PB___BOXED_POINTER);
New<PbBoxedPointer> pb___BoxedPointerCreate(void* pointer, void (*freeFunc)(void*));  // a function or null
void* pb___BoxedPointerValue(PbBoxedPointer* box);

void pb___BoxedBoolStartup();
void pb___BoxedBoolShutdown();
void pb___BoxedNullStartup();
void pb___BoxedNullShutdown();
}
