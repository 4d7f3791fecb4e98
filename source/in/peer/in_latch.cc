#include "in/peer/in_latch.h"
#include "pb/base/sync/pb_signalable.h"

namespace in {
void Latch::set() {
    state = true;
    if (PbSignal* present = signal) pbSignalAssert(present);
}

void Latch::add(PbSignalable* signalable) {
    PB_CHECK( signalable );
    if (!state && !signal) {
        PbSignal* none = nullptr;
        PbSignal* fresh = pbSignalCreate().obj;
        if (!signal.compare_exchange_strong(none, fresh)) pb::release(fresh);
    }

    // The state is read after the signal is in place. So either we see it set here, or set() sees the signal.
    if (state) pb___SignalableSignal(signalable);
    else pbSignalAddSignalable(signal, signalable);
}

void Latch::del(PbSignalable* signalable) {
    PB_CHECK( signalable );
    if (PbSignal* present = signal) pbSignalDelSignalable(present, signalable);
}
}  // namespace in
