/*
 * Wraps a pb::HeldLock in an object and asks it who the holder is before entering, leaving or
 * freeing, so that misuse ends the process instead of hanging it.
 */
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_held_lock.h"

struct PbMonitor : pb::Object<PbMonitor, pb___sort_PB_MONITOR> {
    pb::HeldLock lock;

    ~PbMonitor() { PB_CHECK_AS("!monitor->entered", !lock.isHeldByThisThread()); }
};

PB_DEFINE_TYPE(PbMonitor, pbMonitor, pb, PB_MONITOR);

New<PbMonitor> pbMonitorCreate() { return pb::make<PbMonitor>(); }

void pbMonitorEnter(PbMonitor* monitor) PB___LOCK_RULE(acquire_capability(monitor->lock)) {
    PB_CHECK( monitor );
    PB_CHECK_AS("!monitor->entered", !monitor->lock.isHeldByThisThread());
    monitor->lock.lock();
}

void pbMonitorLeave(PbMonitor* monitor) PB___LOCK_RULE(release_capability(monitor->lock)) {
    PB_CHECK( monitor );
    PB_CHECK_AS("monitor->entered", monitor->lock.isHeldByThisThread());
    // If this was the thread's last lock, the work that was put off runs before this returns.
    monitor->lock.unlock();
}
