// An event that happens once, such as "the channel has ended". Whoever registers with a signal is told when it is
// asserted, or at once if it has been asserted already. For a change that can happen again, the owner puts a fresh
// signal in place of the asserted one (pb::renew), and observers register again.
//
// Several threads may use one signal at the same time. A null argument aborts the program, except in pbSleep and
// pbSleepTimed.
#pragma once
#include "pb/base/sync/pb_monitor.h"

struct PbAlert;
struct PbBarrier;
struct PbSignalable;

extern "C" {
PB_TYPE(PbSignal, pbSignal, pb, PB_SIGNAL);
New<PbSignal> pbSignalCreate();  // not asserted
int pbSignalAsserted(PbSignal* signal);

// Asserts the signal for good, wakes the threads that wait for it, and tells everything that is registered: first the
// signalables act, then chained signals are asserted, alerts set and barriers unblocked. After that nothing is
// registered any more. Asserting it again does nothing.
//
// All this happens on the calling thread and under the signal's lock. An action that calls a function of the same
// signal, other than pbSignalAsserted, ends the process; so chained signals must not form a cycle.
void pbSignalAssert(PbSignal* signal);

// Block the calling thread until the signal is asserted. The timed one returns false when the time runs out first; 0
// only looks, and -1 waits without limit.
void pbSignalWait(PbSignal* signal);
int pbSignalWaitTimed(PbSignal* signal, int64_t milliseconds);

// Whether anything is registered: a signalable, a signal, an alert or a barrier.
int pbSignalHasSignalables(PbSignal* signal);

// Add registers something to be told once. If the signal is asserted already, it is told inside the call. Adding it
// twice is the same as adding it once. After Del has returned, this signal does not tell it; Del of something that is
// not registered does nothing.
//
// The signal holds a reference to a chained signal, an alert or a barrier while that is registered, but not to a
// signalable: releasing the last reference to a signalable cancels it without Del.
void pbSignalAddSignalable(PbSignal* signal, PbSignalable* signalable);
void pbSignalDelSignalable(PbSignal* signal, PbSignalable* signalable);
void pbSignalAddSignal(PbSignal* signal, PbSignal* chainedSignal);
void pbSignalDelSignal(PbSignal* signal, PbSignal* chainedSignal);
void pbSignalAddAlert(PbSignal* signal, PbAlert* alert);
void pbSignalDelAlert(PbSignal* signal, PbAlert* alert);
void pbSignalAddBarrier(PbSignal* signal, PbBarrier* waitBarrier);
void pbSignalDelBarrier(PbSignal* signal, PbBarrier* waitBarrier);

// Like pbSignalWait and pbSignalWaitTimed, but the signal may be null. Then nothing ends the sleep early.
void pbSleep(PbSignal* signal);
int pbSleepTimed(PbSignal* signal, int64_t milliseconds);
}

namespace pb {
// Tells the observers of a change. Call it under the lock that guards the field or global. A fresh signal takes the
// place of the present one, and the old one is asserted when the thread has left its last lock, because an observer may
// call back at once.
inline void renew(Ref<PbSignal>& signal) {
    New<PbSignal> old = std::exchange(signal, pbSignalCreate());
    pb___MonitorAfterLast([](PbObj* told) { pbSignalAssert(pbSignalFrom(told)); }, pbSignalObj(old.obj));
}

inline void renew(PbSignal*& global) { renew(*refOf(global)); }

// What PB_EVENT calls. pb_latch.h has the same for a latch.
inline bool hasHappened(PbSignal* signal) { return pbSignalAsserted(signal); }

inline void addSignalable(PbSignal* signal, PbSignalable* signalable) { pbSignalAddSignalable(signal, signalable); }

inline void delSignalable(PbSignal* signal, PbSignalable* signalable) { pbSignalDelSignalable(signal, signalable); }
}  // namespace pb

// Rows that define the functions for a record's signals, as those of pb_record.h do for its other fields.
//
// PB_EVENT is for an event that happens once, kept as a signal or a pb::Latch. This row defines pbProcessEnd,
// pbProcessEndAddSignalable and pbProcessEndDelSignalable:
//     PB_EVENT(pbProcess, process, End, end);
// PB_UPDATE is for a signal that is renewed at each change, under the lock named last. This row defines
// csStatusUpdateAddSignalable and csStatusUpdateDelSignalable:
//     PB_UPDATE(csStatus, stat, Update, updateSignal, region);
#define PB_EVENT(type, self, Name, event)                                             \
    int type##Name(type##___Record* self) {                                           \
        PB_CHECK( self );                                                             \
        return pb::hasHappened(self->event);                                          \
    }                                                                                 \
    void type##Name##AddSignalable(type##___Record* self, PbSignalable* signalable) { \
        PB_CHECK( self );                                                             \
        pb::addSignalable(self->event, signalable);                                   \
    }                                                                                 \
    void type##Name##DelSignalable(type##___Record* self, PbSignalable* signalable) { \
        PB_CHECK( self );                                                             \
        pb::delSignalable(self->event, signalable);                                   \
    }                                                                                 \
    static_assert(true)
#define PB_UPDATE(type, self, Name, signal, lock)                                     \
    void type##Name##AddSignalable(type##___Record* self, PbSignalable* signalable) { \
        PB_CHECK( self );                                                             \
        pb::Guard guard(self->lock);                                                  \
        pbSignalAddSignalable(self->signal, signalable);                              \
    }                                                                                 \
    void type##Name##DelSignalable(type##___Record* self, PbSignalable* signalable) { \
        PB_CHECK( self );                                                             \
        pb::Guard guard(self->lock);                                                  \
        pbSignalDelSignalable(self->signal, signalable);                              \
    }                                                                                 \
    static_assert(true)
