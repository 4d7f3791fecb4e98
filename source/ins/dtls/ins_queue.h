// Objects that one thread hands to another, in order, with an alert that is set while any wait. Any thread may call.
// The monitor also guards the state of the alert, whose lock is taken inside it.
#pragma once
#include <list>
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_monitor.h"

namespace ins {
template <class T> class Queue {
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    std::list<Ref<T>> waiting PB_GUARDED_BY(monitor);

public:
    const Ref<PbAlert> alert = pbAlertCreate();

    void write(T* obj) {
        pb::Guard guard(monitor);
        waiting.emplace_back(obj);
        pbAlertSet(alert);
    }

    // Null when none waits.
    Ref<T> read() {
        pb::Guard guard(monitor);
        if (waiting.empty()) return nullptr;
        Ref<T> first = std::move(waiting.front());
        waiting.pop_front();
        if (waiting.empty()) pbAlertUnset(alert);
        return first;
    }

    bool isReadable() const { return pbAlertIsSet(alert); }
};
}  // namespace ins
