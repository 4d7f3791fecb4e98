// An event that happens once, such as "the connection has ended". It acts like a PbSignal, but makes one only when
// somebody has to wait: a server has many connections, and nobody waits for most of their events. Any thread may call.
#pragma once
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"

namespace pb {
class Latch {
    std::atomic<PbSignal*> signal = nullptr;  // stays once it is made
    std::atomic<bool> state = false;

public:
    Latch() = default;
    Latch(const Latch&) = delete;

    ~Latch() { release(signal.load()); }

    // Whoever sees true also sees what was written before set().
    bool isSet() const { return state; }

    // Those who wait are told when the thread has left its last lock, so they may call the latch's owner at once.
    void set() {
        if (state.exchange(true)) return;
        if (PbSignal* present = signal)
            pb___MonitorAfterLast([](PbObj* told) { pbSignalAssert(pbSignalFrom(told)); },
                                  pbSignalObj(retain(present)));
    }

    // The signalable is told once, at once if the latch is set.
    void add(PbSignalable* signalable) {
        PB_CHECK( signalable );
        if (!state && !signal) {
            PbSignal* none = nullptr;
            PbSignal* fresh = pbSignalCreate().obj;
            if (!signal.compare_exchange_strong(none, fresh)) release(fresh);
        }

        // The state is read after the signal is in place. So either we see it set here, or set() sees the signal.
        if (state) pb___SignalableSignal(signalable);
        else pbSignalAddSignalable(signal, signalable);
    }

    void del(PbSignalable* signalable) {
        PB_CHECK( signalable );
        if (PbSignal* present = signal) pbSignalDelSignalable(present, signalable);
    }
};

// For PB_EVENT.
inline bool hasHappened(const Latch& latch) { return latch.isSet(); }

inline void addSignalable(Latch& latch, PbSignalable* signalable) { latch.add(signalable); }

inline void delSignalable(Latch& latch, PbSignalable* signalable) { latch.del(signalable); }
}  // namespace pb
