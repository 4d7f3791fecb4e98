// A gate: threads pass it when it is open, and wait while it is blocked. Opening it lets all go that wait, even if it
// is blocked again at once.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbBarrier, pbBarrier, pb, PB_BARRIER);
New<PbBarrier> pbBarrierCreate(int blocked);
int pbBarrierIsBlocked(PbBarrier* barrier);
void pbBarrierPass(PbBarrier* barrier);
int pbBarrierPassTimed(PbBarrier* barrier, int64_t millisec);  // -1: without limit; false when the time is over
void pbBarrierBlock(PbBarrier* barrier);
void pbBarrierUnblock(PbBarrier* barrier);
}
