// The lock of an active object. Hold it for a few lines, and never across a call that waits or that may call back. In
// C++, use pb::Guard.
//
// Any thread may enter, but a monitor is not recursive. These abort the program: a null monitor, entering one that the
// thread holds already, leaving one that it does not hold, and freeing one while holding it.
#pragma once
#include "pb/base/sync/pb_region.h"
#include "pb/sys/pb_lock_rules.h"

extern "C" {
PB_TYPE(PbMonitor, pbMonitor, pb, PB_MONITOR);
New<PbMonitor> pbMonitorCreate();
void pbMonitorEnter(PbMonitor* monitor);  // waits while another thread is inside
void pbMonitorLeave(PbMonitor* monitor);

// Puts work off until the calling thread holds no more monitors, regions or locks of signals, alerts, signalables and
// alertables. Then it calls func(obj), unless func is null, and releases obj, whose reference it has taken over from
// the caller. If the thread holds no such lock, that happens at once. See pb::replace and pb::renew.
void pb___MonitorAfterLast(void (*func)(PbObj*), PbObj* obj);
}

namespace pb {
// Holds a monitor or region for the length of a block.
struct PB___LOCK_RULE(scoped_lockable) Guard {
    PbMonitor* monitor = nullptr;
    PbRegion* region = nullptr;

    explicit Guard(PbMonitor* held) PB___LOCK_RULE(acquire_capability(held)) : monitor(held) { pbMonitorEnter(held); }

    explicit Guard(PbRegion* held) PB___LOCK_RULE(acquire_capability(held)) : region(held) {
        pbRegionEnterExclusive(held);
    }

    // For the rules of pb_lock_rules.h, which name the field and not the pointer in it.
    explicit Guard(const Ref<PbMonitor>& held) PB___LOCK_RULE(acquire_capability(held)) : monitor(held) {
        pbMonitorEnter(held);
    }

    explicit Guard(const Ref<PbRegion>& held) PB___LOCK_RULE(acquire_capability(held)) : region(held) {
        pbRegionEnterExclusive(held);
    }

    Guard(const Guard&) = delete;

    ~Guard() PB___LOCK_RULE(release_capability()) {
        if (region) pbRegionLeave(region);
        else pbMonitorLeave(monitor);
    }
};

// Sets a field or global under a lock, when it may hold the last reference to its object. The old object is freed only
// when the thread has left its last lock, because freeing may run foreign code that calls back into the owner.
template <class T> void replace(Ref<T>& field, std::type_identity_t<Ref<T>> fresh) {
    std::swap(field, fresh);
    New<T> old = std::move(fresh);
    if (old.obj) pb___MonitorAfterLast(nullptr, reinterpret_cast<PbObj*>(old.obj));
}

template <class T> void replace(T*& global, std::type_identity_t<Ref<T>> fresh) {
    replace(*refOf(global), std::move(fresh));
}
}  // namespace pb
