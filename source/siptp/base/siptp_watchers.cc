#include "siptp/base/siptp_watchers.h"
#include "pb/base/sync/pb_signalable.h"

namespace siptp {
void Watchers::add(PbSignalable* signalable) {
    if (!signal) signal = pbSignalCreate();
    pbSignalAddSignalable(signal, signalable);
}

void Watchers::del(PbSignalable* signalable) {
    PB_CHECK( signalable );
    if (signal) pbSignalDelSignalable(signal, signalable);
}

void Watchers::tell() {
    if (!signal) return;
    New<PbSignal> told = std::move(signal);
    pb___MonitorAfterLast([](PbObj* obj) { pbSignalAssert(pbSignalFrom(obj)); }, pbSignalObj(told.obj));
}

void Waiters::add(PbAlertable* alertable) {
    if (!alert) alert = pbAlertCreate();
    pbAlertAddAlertable(alert, alertable);
}

void Waiters::del(PbAlertable* alertable) {
    PB_CHECK( alertable );
    if (alert) pbAlertDelAlertable(alert, alertable);
}

void Waiters::wake() {
    if (!alert) return;
    New<PbAlert> woken = std::move(alert);
    pb___MonitorAfterLast([](PbObj* obj) { pbAlertSet(pbAlertFrom(obj)); }, pbAlertObj(woken.obj));
}

void Event::raise() {
    hasHappened = true;
    watchers.tell();
}

void Event::add(PbMonitor* monitor, PbSignalable* signalable) {
    PB_CHECK( signalable );
    {
        pb::Guard guard(monitor);
        if (!hasHappened) {
            watchers.add(signalable);
            return;
        }
    }
    pb___SignalableSignal(signalable);
}

void Event::del(PbMonitor* monitor, PbSignalable* signalable) {
    pb::Guard guard(monitor);
    watchers.del(signalable);
}
}  // namespace siptp
