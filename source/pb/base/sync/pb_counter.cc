// Inside the monitor the barrier's lock is taken.
#include "pb/base/sync/pb_counter.h"
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/sys/pb_int.h"

struct PbCounter : pb::Object<PbCounter, pb___sort_PB_COUNTER> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbBarrier> zero = pbBarrierCreate(false);  // open while the value is 0
    int64_t value PB_GUARDED_BY(monitor) = 0;
};

PB_DEFINE_TYPE(PbCounter, pbCounter, pb, PB_COUNTER);

New<PbCounter> pbCounterCreate() { return pb::make<PbCounter>(); }

int64_t pbCounterValue(PbCounter* ctr) {
    PB_CHECK( ctr );
    pb::Guard guard(ctr->monitor);
    return ctr->value;
}

void pbCounterIncrement(PbCounter* ctr) {
    PB_CHECK( ctr );
    pb::Guard guard(ctr->monitor);
    PB_CHECK( ctr->value >= 0 );
    PB_CHECK( ctr->value < PB_INT_MAX );
    ++ctr->value;
    pbBarrierBlock(ctr->zero);
}

void pbCounterDecrement(PbCounter* ctr) {
    PB_CHECK( ctr );
    pb::Guard guard(ctr->monitor);
    PB_CHECK( ctr->value > 0 );
    if (--ctr->value == 0) pbBarrierUnblock(ctr->zero);
}

void pbCounterWaitZero(PbCounter* ctr) { pbCounterWaitZeroTimed(ctr, -1); }

int pbCounterWaitZeroTimed(PbCounter* ctr, int64_t millisec) {
    PB_CHECK( ctr );
    if (!pbBarrierPassTimed(ctr->zero, millisec)) return false;
    pb::Guard guard(ctr->monitor);  // the last decrement may still be inside, and the caller may free the counter
    return true;
}
