#include "pb/base/pb_monitor.h"
#include <mutex>

struct PbMonitor : pb::Object<PbMonitor, pb___sort_PB_MONITOR> {
    std::mutex mutex;
};
PB_DEFINE_TYPE(PbMonitor, pbMonitor, pb, PB_MONITOR);

constinit thread_local pb::Guard* pb___guard = nullptr;

New<PbMonitor> pbMonitorCreate() { return pb::make<PbMonitor>(); }
void pbMonitorEnter(PbMonitor* monitor) {
    PB_CHECK( monitor );
    monitor->mutex.lock();
}
void pbMonitorLeave(PbMonitor* monitor) {
    PB_CHECK( monitor );
    monitor->mutex.unlock();
}
