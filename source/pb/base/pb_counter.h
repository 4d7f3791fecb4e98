// A count of what is still going on, and a wait for its end. Whoever has waited may free the counter.
#pragma once
#include "pb/runtime/pb_object.h"

extern "C" {
PB_TYPE(PbCounter, pbCounter, pb, PB_COUNTER);
New<PbCounter> pbCounterCreate();
int64_t pbCounterValue(PbCounter* counter);
void pbCounterIncrement(PbCounter* counter);
void pbCounterDecrement(PbCounter* counter);
void pbCounterWaitZero(PbCounter* counter);
int pbCounterWaitZeroTimed(PbCounter* counter, int64_t millisec);  // as pbBarrierPassTimed
}
