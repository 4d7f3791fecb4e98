// What signalables, alertables and timers have in common: one of six actions, and the objects that it needs. For use
// inside module pb.
#pragma once
#include <mutex>
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_event_queue.h"
#include "pb/base/sync/pb_held_lock.h"
#include "pb/base/sync/pb_signalable.h"

namespace pb {
// Has no lock of its own. A null argument aborts the program, except for the argument of a function.
class Target {
    std::atomic<void (*)(const Target&)> action;  // null after a halt
    Ref<PbObj> obj;                               // what it acts on, or the argument of the function
    Ref<PbObj> event;
    void (*func)(PbObj*) = nullptr;

    Target(PbEventQueueImp* queue, PbObj* event);

public:
    explicit Target(PbProcess* process);
    explicit Target(PbBarrier* barrier);
    explicit Target(PbSignal* signal);
    explicit Target(PbAlert* alert);
    Target(PbEventQueue* eventQueue, PbObj* event);
    Target(void (*signalFunc)(PbObj*), PbObj* argument);

    Target(const Target& other) : action(other.action.load()), obj(other.obj), event(other.event), func(other.func) {}

    // Writes the event to the queue for as long as that lives, but does not keep it alive.
    static Target withWeakQueue(PbEventQueue* eventQueue, PbObj* event);

    ~Target() { halt(); }

    void act() const {
        if (auto present = action.load()) present(*this);
    }

    bool isHalted() const { return !action.load(); }  // may be asked without the owner's lock

    // Lets go of the objects, when the thread has left its last lock. From now on act does nothing.
    void halt();
};

// A target under a lock, as signals and alerts hold it. When halt has returned, no action is running and none begins.
template <class Imp, PbSort& sort> struct LockedTarget : Object<Imp, sort> {
    HeldLock lock;
    Target target;

    explicit LockedTarget(const Target& target) : target(target) {}

    void act() {
        std::lock_guard hold(lock);
        target.act();
    }

    void halt() {
        std::lock_guard hold(lock);
        target.halt();
    }
};
}  // namespace pb

struct PbSignalableImp : pb::LockedTarget<PbSignalableImp, pb___sort_PB___SIGNALABLE_IMP> {
    using LockedTarget::LockedTarget;
};

struct PbAlertableImp : pb::LockedTarget<PbAlertableImp, pb___sort_PB___ALERTABLE_IMP> {
    using LockedTarget::LockedTarget;
};
