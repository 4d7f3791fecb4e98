#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_held_lock.h"

struct PbMonitor : pb::Object<PbMonitor, pb___sort_PB_MONITOR> {
    pb::HeldLock entered;

    ~PbMonitor() {
        auto* monitor = this;
        PB_CHECK( !monitor->entered );
    }
};

PB_DEFINE_TYPE(PbMonitor, pbMonitor, pb, PB_MONITOR);

New<PbMonitor> pbMonitorCreate() { return pb::make<PbMonitor>(); }

void pbMonitorEnter(PbMonitor* monitor) {
    PB_CHECK( monitor );
    PB_CHECK( !monitor->entered );
    monitor->entered.lock();
}

void pbMonitorLeave(PbMonitor* monitor) {
    PB_CHECK( monitor );
    PB_CHECK( monitor->entered );
    monitor->entered.unlock();
}
