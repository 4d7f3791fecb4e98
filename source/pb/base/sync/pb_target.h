// What signalables, alertables and timers have in common: one of six actions, on objects that they hold.
#pragma once
#include <mutex>
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_event_queue.h"
#include "pb/base/sync/pb_held_lock.h"
#include "pb/base/sync/pb_signalable.h"

namespace pb {
class Target {
    void (*action)(const Target&);  // none after a halt
    Ref<PbObj> obj;                 // what it acts on, or the argument of the function
    Ref<PbObj> event;
    void (*func)(PbObj*) = nullptr;

public:
    explicit Target(PbProcess* process);
    explicit Target(PbBarrier* barrier);
    explicit Target(PbSignal* signal);
    explicit Target(PbAlert* alert);
    Target(PbEventQueue* queue, PbObj* event);
    Target(PbEventQueueImp* queue, PbObj* event);
    Target(void (*func)(PbObj*), PbObj* argument);
    Target(const Target&) = default;

    ~Target() { halt(); }

    void act() const {
        if (action) action(*this);
    }

    void halt();
};

// A target that latches hold. After a halt, no action is going on and none begins.
template <class Imp, PbSort& sort> struct LatchTarget : Object<Imp, sort> {
    HeldLock lock;
    Target target;
    std::atomic<bool> isHalted = false;

    explicit LatchTarget(const Target& target) : target(target) {}

    void act() {
        std::lock_guard hold(lock);
        target.act();
    }

    void halt() {
        std::lock_guard hold(lock);
        target.halt();
        isHalted = true;
    }
};
}  // namespace pb

struct PbSignalableImp : pb::LatchTarget<PbSignalableImp, pb___sort_PB___SIGNALABLE_IMP> {
    using LatchTarget::LatchTarget;
};

struct PbAlertableImp : pb::LatchTarget<PbAlertableImp, pb___sort_PB___ALERTABLE_IMP> {
    using LatchTarget::LatchTarget;
};

// The six creators of a type that is made from a pb::Target. heldQueue gives the reference that it keeps to a queue.
#define PB_TARGET_CREATORS(Type, name, heldQueue)                                       \
    New<Type> name##CreateWithProcess(PbProcess* process) {                             \
        PB_CHECK( process );                                                            \
        return pb::make<Type>(pb::Target(process));                                     \
    }                                                                                   \
    New<Type> name##CreateWithBarrier(PbBarrier* barrier) {                             \
        PB_CHECK( barrier );                                                            \
        return pb::make<Type>(pb::Target(barrier));                                     \
    }                                                                                   \
    New<Type> name##CreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event) {      \
        PB_CHECK( eventQueue );                                                         \
        PB_CHECK( event );                                                              \
        return pb::make<Type>(pb::Target(Ref(heldQueue(eventQueue)), event));           \
    }                                                                                   \
    New<Type> name##CreateWithSignal(PbSignal* signal) {                                \
        PB_CHECK( signal );                                                             \
        return pb::make<Type>(pb::Target(signal));                                      \
    }                                                                                   \
    New<Type> name##CreateWithAlert(PbAlert* alert) {                                   \
        PB_CHECK( alert );                                                              \
        return pb::make<Type>(pb::Target(alert));                                       \
    }                                                                                   \
    New<Type> name##CreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument) { \
        PB_CHECK( signalFunc );                                                         \
        return pb::make<Type>(pb::Target(signalFunc, argument));                        \
    }                                                                                   \
    static_assert(true)
