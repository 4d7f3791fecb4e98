// A gate for threads: they pass while it is open, and wait while it is blocked. It stays open until somebody blocks it.
//
// Several threads may use one barrier at the same time. A null barrier aborts the program.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbBarrier, pbBarrier, pb, PB_BARRIER);
New<PbBarrier> pbBarrierCreate(int blocked);
int pbBarrierIsBlocked(PbBarrier* barrier);

// Wait until the barrier is open. The timed one returns false when the time runs out first; 0 only looks, -1 waits
// without limit, and less aborts the program.
void pbBarrierPass(PbBarrier* barrier);
int pbBarrierPassTimed(PbBarrier* barrier, int64_t millisec);

void pbBarrierBlock(PbBarrier* barrier);
void pbBarrierUnblock(PbBarrier* barrier);  // all threads that wait pass, even if it is blocked again at once
}
