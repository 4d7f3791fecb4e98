// A watcher runs under the lock of its signal and may enter the monitor. So no signal is touched inside the monitor.
#include "siptp/base/siptp_watchers.h"
#include "pb/base/sync/pb_signalable.h"

// Returns a reference of its own, so the caller can go on using the object outside the monitor
// even if tell or wake empties the field meanwhile.
template <class T> static Ref<T> readUnder(PbMonitor* monitor, const Ref<T>& field) {
    pb::Guard guard(monitor);
    return field;
}

namespace siptp {
Ref<PbSignal> Watchers::nextSignal() {
    if (!signal) signal = pbSignalCreate();
    return signal;
}

void Watchers::add(PbMonitor* monitor, PbSignalable* signalable) {
    Ref<PbSignal> awaited;
    {
        // Only the choice of the signal needs the monitor. A tell that comes before the
        // registration below asserts this same signal, not a later one.
        pb::Guard guard(monitor);
        awaited = nextSignal();
    }
    pbSignalAddSignalable(awaited, signalable);
}

void Watchers::del(PbMonitor* monitor, PbSignalable* signalable) {
    PB_CHECK( signalable );
    // Null means that nobody has registered since the last tell, so there is nothing to remove.
    if (Ref<PbSignal> awaited = readUnder(monitor, signal)) pbSignalDelSignalable(awaited, signalable);
}

void Watchers::tell() {
    if (!signal) return;
    // Emptying the field makes the next add create a fresh signal; a second tell before that
    // returns above.
    New<PbSignal> told = std::move(signal);
    pb___MonitorAfterLast([](PbObj* obj) { pbSignalAssert(pbSignalFrom(obj)); }, pbSignalObj(told.obj));
}

Ref<PbAlert> Waiters::nextAlert() {
    if (!alert) alert = pbAlertCreate();
    return alert;
}

void Waiters::del(PbMonitor* monitor, PbAlertable* alertable) {
    PB_CHECK( alertable );
    if (Ref<PbAlert> awaited = readUnder(monitor, alert)) pbAlertDelAlertable(awaited, alertable);
}

void Waiters::wake() {
    if (!alert) return;
    New<PbAlert> woken = std::move(alert);
    pb___MonitorAfterLast([](PbObj* obj) { pbAlertSet(pbAlertFrom(obj)); }, pbAlertObj(woken.obj));
}
}  // namespace siptp
