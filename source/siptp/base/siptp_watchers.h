// Signals and alerts that cost nothing until somebody registers, since nobody does on most flows and messages. Each is
// a field of an object whose monitor guards it. Those who have registered are told when the thread has left its last
// lock, so they may call the object at once.
#pragma once
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_signal.h"

namespace siptp {
// Signalables that wait for the next change. Every function is called under the monitor.
class Watchers {
    Ref<PbSignal> signal;

public:
    void add(PbSignalable* signalable);
    void del(PbSignalable* signalable);
    void tell();  // and forget them
};

// The same for alertables.
class Waiters {
    Ref<PbAlert> alert;

public:
    void add(PbAlertable* alertable);
    void del(PbAlertable* alertable);
    void wake();
};

// Something that happens once. Whether it has happened may be read without the monitor.
class Event {
    std::atomic<bool> hasHappened = false;
    Watchers watchers;

public:
    operator bool() const { return hasHappened; }

    void raise();  // under the monitor

    // These enter the monitor. Whoever is added after the event is told at once.
    void add(PbMonitor* monitor, PbSignalable* signalable);
    void del(PbMonitor* monitor, PbSignalable* signalable);
};
}  // namespace siptp
