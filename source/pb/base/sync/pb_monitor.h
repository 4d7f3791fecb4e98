// The lock of an active object, held for a few lines and never across a call that waits. A thread that enters the same
// one twice ends the process.
#pragma once
#include "pb/base/sync/pb_region.h"

extern "C" {
PB_TYPE(PbMonitor, pbMonitor, pb, PB_MONITOR);
New<PbMonitor> pbMonitorCreate();
void pbMonitorEnter(PbMonitor* monitor);
void pbMonitorLeave(PbMonitor* monitor);

// Once this thread has left its last monitor, region, signal, alert and target, or now if it is in none: calls the
// function, if there is one, and releases the object, whose reference is taken over.
void pb___MonitorAfterLast(void (*func)(PbObj*), PbObj* obj);
}

namespace pb {
// Holds a monitor or region for the length of a block.
struct Guard {
    PbMonitor* monitor = nullptr;
    PbRegion* region = nullptr;

    explicit Guard(PbMonitor* held) : monitor(held) { pbMonitorEnter(held); }

    explicit Guard(PbRegion* held) : region(held) { pbRegionEnterExclusive(held); }

    Guard(const Guard&) = delete;

    ~Guard() { region ? pbRegionLeave(region) : pbMonitorLeave(monitor); }
};

// Sets a field or global that may hold the last reference to its object, under a lock. The old object is released when
// the thread has left its last lock: freeing it may run foreign code, which must not meet our own locks.
template <class T> void replace(T*& field, std::type_identity_t<Ref<T>> fresh) {
    New<T> owned = std::move(fresh);
    T* old = std::exchange(field, owned.obj);
    if (old) pb___MonitorAfterLast(nullptr, reinterpret_cast<PbObj*>(old));
}

template <class T> void replace(Ref<T>& field, std::type_identity_t<Ref<T>> fresh) {
    replace(*&field, std::move(fresh));
}
}  // namespace pb
