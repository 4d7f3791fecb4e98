// Counts what is still going on, such as running threads, and lets others wait until all of it has ended.
//
// Several threads may use one counter at the same time. A null counter aborts the program.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbCounter, pbCounter, pb, PB_COUNTER);
New<PbCounter> pbCounterCreate();  // at 0
int64_t pbCounterValue(PbCounter* ctr);
void pbCounterIncrement(PbCounter* ctr);
void pbCounterDecrement(PbCounter* ctr);  // at 0 this aborts the program

// Wait until the value is 0. It may have risen again when they return. After a successful wait the caller may free the
// counter, even if the thread that decremented it holds no reference. The timed one returns false when the time runs
// out first; 0 only looks, -1 waits without limit, and less aborts the program.
void pbCounterWaitZero(PbCounter* ctr);
int pbCounterWaitZeroTimed(PbCounter* ctr, int64_t millisec);
}
