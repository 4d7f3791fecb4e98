// A count of what is still going on, and a wait for its end. Whoever has waited may free the counter.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbCounter, pbCounter, pb, PB_COUNTER);
New<PbCounter> pbCounterCreate();
int64_t pbCounterValue(PbCounter* ctr);
void pbCounterIncrement(PbCounter* ctr);
void pbCounterDecrement(PbCounter* ctr);
void pbCounterWaitZero(PbCounter* ctr);
int pbCounterWaitZeroTimed(PbCounter* ctr, int64_t millisec);  // as pbBarrierPassTimed
}
