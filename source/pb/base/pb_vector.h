// A list of objects.
#pragma once
#include "pb/runtime/pb_object.h"

extern "C" {
PB_TYPE(PbVector, pbVector, pb, PB_VECTOR);
New<PbVector> pbVectorCreate();
int64_t pbVectorLength(PbVector* vec);
New<PbObj> pbVectorObjAt(PbVector* vec, int64_t idx);
void pbVectorAppendObj(PbVector** vec, PbObj* obj);
void pbVectorAppendString(PbVector** vec, PbString* pbs);
}
