// A copy of a thread's call stack, as one line of text for each frame, innermost first. It never changes, so any thread
// may read it. A null trace or an index out of range ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbStackTrace, pbStackTrace, pb, PB_STACK_TRACE);

// Begins at the caller and leaves out the first skip frames. It keeps at most maxLength frames; -1 is as many as there
// are, up to 4,000 with those left out. A negative skip ends the process.
New<PbStackTrace> pbStackTraceCreate(int64_t skip, int64_t maxLength);
int64_t pbStackTraceLength(PbStackTrace* st);
New<PbString> pbStackTraceAt(PbStackTrace* st, int64_t idx);
New<PbVector> pbStackTraceVector(PbStackTrace* st);
void pbStackTracePrint(PbStackTrace* st);  // through the host's print function

// On Linux these have nothing to do.
void pb___StackTraceStartup();
void pb___StackTraceShutdown();
void pb___StackTraceUpdateSymbols();
}
