// A state that becomes true once, such as "the connection has ended". It acts like a PbSignal, but makes one only when
// somebody has to wait: a server has many connections, and nobody waits for most of their states. Any thread may call.
#pragma once
#include "pb/base/sync/pb_signal.h"

namespace in {
class Latch {
    std::atomic<bool> state = false;
    std::atomic<PbSignal*> signal = nullptr;

public:
    ~Latch() { pb::release(signal.load()); }

    // Whoever sees true also sees what was written before set().
    bool isSet() const { return state; }

    void set();
    void add(PbSignalable* signalable);  // it is signalled once, at once if the latch is set
    void del(PbSignalable* signalable);
};
}  // namespace in
