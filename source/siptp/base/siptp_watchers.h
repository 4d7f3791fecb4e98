// Signals and alerts that cost nothing until somebody registers, since nobody does on most flows and messages. Each is
// a field of an object whose monitor guards it. Add and del enter that monitor; all else is called under it. Those who
// have registered are told when the thread has left its last lock, so they may call the object at once.
#pragma once
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_signal.h"

namespace siptp {
// Signalables that wait for the next change.
class Watchers {
    Ref<PbSignal> signal;

public:
    void add(PbMonitor* monitor, PbSignalable* signalable);
    void del(PbMonitor* monitor, PbSignalable* signalable);
    void tell();  // and forget them

    Ref<PbSignal> nextSignal();  // what the next tell asserts
};

// Alertables that wait for a condition that comes and goes.
class Waiters {
    Ref<PbAlert> alert;

public:
    // Alerts at once when the condition, which is asked under the monitor, holds already.
    void add(PbMonitor* monitor, PbAlertable* alertable, auto holdsNow) {
        Ref<PbAlert> awaited;
        {
            pb::Guard guard(monitor);
            if (!holdsNow()) awaited = nextAlert();
        }
        if (awaited) pbAlertAddAlertable(awaited, alertable);
        else pb___AlertableAlert(alertable);
    }

    void del(PbMonitor* monitor, PbAlertable* alertable);
    void wake();  // and forget them

    Ref<PbAlert> nextAlert();  // what the next wake sets
};
}  // namespace siptp
