// The call stack as lines of text.
#pragma once
#include "pb/runtime/pb_object.h"

extern "C" {
struct PbVector;
PB_TYPE(PbStackTrace, pbStackTrace, pb, PB_STACK_TRACE);
New<PbStackTrace> pbStackTraceCreate(int64_t skip, int64_t maxLength);
New<PbVector> pbStackTraceVector(PbStackTrace* st);
}
