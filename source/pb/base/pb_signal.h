// An event that happens once. Whoever registers is told when it does, or at once when it has. For a change that can
// happen again, the owner puts a fresh signal in place of the asserted one, and observers register with that.
#pragma once
#include "pb/base/pb_monitor.h"

struct PbAlert;
struct PbBarrier;
struct PbSignalable;

extern "C" {
PB_TYPE(PbSignal, pbSignal, pb, PB_SIGNAL);
New<PbSignal> pbSignalCreate();
int pbSignalAsserted(PbSignal* signal);
void pbSignalAssert(PbSignal* signal);
void pbSignalWait(PbSignal* signal);
int pbSignalWaitTimed(PbSignal* signal, int64_t milliseconds);  // -1: without limit; false when the time is over
int pbSignalHasSignalables(PbSignal* signal);                   // whether anything is registered

// Asserting a signal acts on its signalables, asserts its chained signals, sets its alerts and unblocks its barriers.
// Chained signals must not form a cycle.
void pbSignalAddSignalable(PbSignal* signal, PbSignalable* signalable);
void pbSignalDelSignalable(PbSignal* signal, PbSignalable* signalable);
void pbSignalAddSignal(PbSignal* signal, PbSignal* chainedSignal);
void pbSignalDelSignal(PbSignal* signal, PbSignal* chainedSignal);
void pbSignalAddAlert(PbSignal* signal, PbAlert* alert);
void pbSignalDelAlert(PbSignal* signal, PbAlert* alert);
void pbSignalAddBarrier(PbSignal* signal, PbBarrier* waitBarrier);
void pbSignalDelBarrier(PbSignal* signal, PbBarrier* waitBarrier);

void pbSleep(PbSignal* signal);  // until it is asserted; for good without one
int pbSleepTimed(PbSignal* signal, int64_t milliseconds);
}

namespace pb {
// Tells the observers of a change, under the lock that guards the field or global: a fresh signal takes the place of
// the present one, which is asserted when the thread has left its last lock, since observers may come back at once.
inline void renew(PbSignal*& signal) {
    pb___MonitorAfterLast([](PbObj* old) { pbSignalAssert(pbSignalFrom(old)); },
                          pbSignalObj(std::exchange(signal, pbSignalCreate().obj)));
}
inline void renew(Ref<PbSignal>& signal) { renew(*&signal); }
}  // namespace pb
