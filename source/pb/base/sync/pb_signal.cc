// Actions run inside the lock of a signal, and take further locks: first that of the signalable, then those of
// processes, barriers, event queues, chained signals and alerts.
#include "pb/base/sync/pb_signal.h"
#include <array>
#include <mutex>
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_held_lock.h"
#include "pb/base/sync/pb_registrations.h"
#include "pb/base/sync/pb_signalable.h"

struct PbSignal : pb::Object<PbSignal, pb___sort_PB_SIGNAL> {
    pb::HeldLock lock;
    std::atomic<bool> asserted = false;
    Ref<PbBarrier> waitBarrier PB_GUARDED_BY(lock);  // shared by all threads that wait, and made by the first of them
    pb::Registrations registered PB_GUARDED_BY(lock);

    void add(PbObj* obj);

    void remove(PbObj* obj) {
        std::lock_guard hold(lock);
        registered.remove(obj);
    }
};

PB_DEFINE_TYPE(PbSignal, pbSignal, pb, PB_SIGNAL);

// What can be registered, in the order in which it is told.
static constexpr struct {
    PbSort* sort;
    void (*tell)(PbObj*);
} kinds[] = {
    {&pb___sort_PB___SIGNALABLE_IMP, [](PbObj* obj) { pb___SignalableImpSignal(pb___SignalableImpFrom(obj)); }},
    {&pb___sort_PB_SIGNAL, [](PbObj* obj) { pbSignalAssert(pbSignalFrom(obj)); }},
    {&pb___sort_PB_ALERT, [](PbObj* obj) { pbAlertSet(pbAlertFrom(obj)); }},
    {&pb___sort_PB_BARRIER, [](PbObj* obj) { pbBarrierUnblock(pbBarrierFrom(obj)); }},
};

static void tell(std::span<const Ref<PbObj>> registered) {
    for (auto& kind : kinds)
        for (PbObj* obj : registered)
            if (obj && obj->sort == kind.sort) kind.tell(obj);
}

void PbSignal::add(PbObj* obj) {
    std::lock_guard hold(lock);
    if (asserted) tell(std::array{Ref(obj)});
    else registered.add(obj);
}

New<PbSignal> pbSignalCreate() { return pb::make<PbSignal>(); }

int pbSignalAsserted(PbSignal* signal) {
    PB_CHECK( signal );
    return signal->asserted;
}

void pbSignalAssert(PbSignal* signal) {
    PB_CHECK( signal );
    Ref<PbSignal> held = signal;  // an action may release the caller's reference
    pb::Registrations told;       // released after the lock
    std::lock_guard hold(signal->lock);
    if (signal->asserted.exchange(true)) return;
    if (signal->waitBarrier) pbBarrierUnblock(signal->waitBarrier);
    signal->waitBarrier = nullptr;
    std::swap(told, signal->registered);
    tell(told.all());
}

void pbSignalWait(PbSignal* signal) { pbSignalWaitTimed(signal, -1); }

int pbSignalWaitTimed(PbSignal* signal, int64_t milliseconds) {
    PB_CHECK( signal );
    Ref<PbBarrier> waitBarrier;
    {
        std::lock_guard hold(signal->lock);
        if (signal->asserted) return true;
        if (!signal->waitBarrier) signal->waitBarrier = pbBarrierCreate(true);
        waitBarrier = signal->waitBarrier;
    }
    return pbBarrierPassTimed(waitBarrier, milliseconds);
}

int pbSignalHasSignalables(PbSignal* signal) {
    PB_CHECK( signal );
    std::lock_guard hold(signal->lock);
    return !signal->registered.isEmpty();
}

void pbSignalAddSignalable(PbSignal* signal, PbSignalable* signalable) {
    PB_CHECK( signal );
    PB_CHECK( signalable );
    signal->add(pb___SignalableImpObj(Ref(pb___SignalableImp(signalable))));
}

void pbSignalDelSignalable(PbSignal* signal, PbSignalable* signalable) {
    PB_CHECK( signal );
    PB_CHECK( signalable );
    signal->remove(pb___SignalableImpObj(Ref(pb___SignalableImp(signalable))));
}

void pbSignalAddSignal(PbSignal* signal, PbSignal* chainedSignal) {
    PB_CHECK( signal );
    PB_CHECK( chainedSignal );
    signal->add(chainedSignal);
}

void pbSignalDelSignal(PbSignal* signal, PbSignal* chainedSignal) {
    PB_CHECK( signal );
    PB_CHECK( chainedSignal );
    signal->remove(chainedSignal);
}

void pbSignalAddAlert(PbSignal* signal, PbAlert* alert) {
    PB_CHECK( signal );
    PB_CHECK( alert );
    signal->add(pbAlertObj(alert));
}

void pbSignalDelAlert(PbSignal* signal, PbAlert* alert) {
    PB_CHECK( signal );
    PB_CHECK( alert );
    signal->remove(pbAlertObj(alert));
}

void pbSignalAddBarrier(PbSignal* signal, PbBarrier* waitBarrier) {
    PB_CHECK( signal );
    PB_CHECK( waitBarrier );
    signal->add(pbBarrierObj(waitBarrier));
}

void pbSignalDelBarrier(PbSignal* signal, PbBarrier* waitBarrier) {
    PB_CHECK( signal );
    PB_CHECK( waitBarrier );
    signal->remove(pbBarrierObj(waitBarrier));
}

void pbSleep(PbSignal* signal) { pbSleepTimed(signal, -1); }

int pbSleepTimed(PbSignal* signal, int64_t milliseconds) {
    Ref<PbSignal> waited = signal ? Ref(signal) : Ref(pbSignalCreate());
    return pbSignalWaitTimed(waited, milliseconds);
}
