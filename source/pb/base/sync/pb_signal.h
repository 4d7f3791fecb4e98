// An event that happens once. Whoever registers is told when it does, or at once when it has. For a change that can
// happen again, the owner puts a fresh signal in place of the asserted one, and observers register with that.
#pragma once
#include "pb/base/sync/pb_monitor.h"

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

// Rows for a record's signals, as those of pb_record.h for its other fields. One for an event that happens once, and
// one for a signal that is renewed at each change, under the lock named last:
//     PB_EVENT(pbProcess, process, End, end);      pbProcessEnd, pbProcessEndAddSignalable, pbProcessEndDelSignalable
//     PB_UPDATE(csStatus, stat, Update, updateSignal, region);                           the last two of them
#define PB_EVENT(type, self, Name, signal)                                            \
    int type##Name(type##___Record* self) {                                           \
        PB_CHECK( self );                                                             \
        return pbSignalAsserted(self->signal);                                        \
    }                                                                                 \
    void type##Name##AddSignalable(type##___Record* self, PbSignalable* signalable) { \
        PB_CHECK( self );                                                             \
        pbSignalAddSignalable(self->signal, signalable);                              \
    }                                                                                 \
    void type##Name##DelSignalable(type##___Record* self, PbSignalable* signalable) { \
        PB_CHECK( self );                                                             \
        pbSignalDelSignalable(self->signal, signalable);                              \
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
