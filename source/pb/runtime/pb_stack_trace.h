// The call stack as lines of text, innermost first.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbStackTrace, pbStackTrace, pb, PB_STACK_TRACE);
New<PbStackTrace> pbStackTraceCreate(int64_t skip, int64_t maxLength);  // of the caller, without skip further frames
int64_t pbStackTraceLength(PbStackTrace* st);
New<PbString> pbStackTraceAt(PbStackTrace* st, int64_t idx);
New<PbVector> pbStackTraceVector(PbStackTrace* st);
void pbStackTracePrint(PbStackTrace* st);
void pb___StackTraceStartup();
void pb___StackTraceShutdown();
void pb___StackTraceUpdateSymbols();
}
