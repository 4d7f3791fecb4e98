// Truth values, numbers and pointers as objects, so that vectors and dictionaries can hold them. A box never changes,
// and any thread may use it. Boxes of one sort are ordered by their values. No Create function returns null, and a null
// box ends the process.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbBoxedBool, pbBoxedBool, pb, PB_BOXED_BOOL);
New<PbBoxedBool> pbBoxedBoolCreate(int value);  // one of two shared objects
int pbBoxedBoolValue(PbBoxedBool* box);

PB_TYPE(PbBoxedInt, pbBoxedInt, pb, PB_BOXED_INT);
New<PbBoxedInt> pbBoxedIntCreate(int64_t value);
int64_t pbBoxedIntValue(PbBoxedInt* box);

// Reals are compared with the tolerance of pbRealCompare. NaN equals NaN, and comes after all numbers.
PB_TYPE(PbBoxedReal, pbBoxedReal, pb, PB_BOXED_REAL);
New<PbBoxedReal> pbBoxedRealCreate(double value);
double pbBoxedRealValue(PbBoxedReal* box);

PB_TYPE(PbBoxedNull, pbBoxedNull, pb, PB_BOXED_NULL);
New<PbBoxedNull> pbBoxedNullCreate();  // the same object each time

PB_TYPE(PbBoxedUnique, pbBoxedUnique, pb, PB_BOXED_UNIQUE);
New<PbBoxedUnique> pbBoxedUniqueCreate();  // equal to no other object

// Unless freeFunc is null, it is called with the pointer when the box is freed, on the thread that releases it last.
PB_TYPE(PbBoxedPointer, pb___BoxedPointer, pb, PB___BOXED_POINTER);
New<PbBoxedPointer> pb___BoxedPointerCreate(void* pointer, void (*freeFunc)(void*));
void* pb___BoxedPointerValue(PbBoxedPointer* box);

void pb___BoxedBoolStartup();
void pb___BoxedBoolShutdown();
void pb___BoxedNullStartup();
void pb___BoxedNullShutdown();
}
