// What the closures of all socket back ends hold and answer alike. Their fields don't change once they have a peer.
#pragma once
#include "in/peer/in_peer_closure.h"
#include "in/socket/in_socket.h"
#include "pb/base/sync/pb_signalable.h"
#include "tr/tr_anchor.h"

namespace in {
struct SocketClosure {
    Ref<TrStream> trace;
    Ref<InStack> stack;
    int64_t flags;

    SocketClosure(const char* traceName, InStack* stack, int64_t flags, TrAnchor* optionalAnchor)
        : trace(tr::stream(traceName, optionalAnchor)), stack(stack), flags(flags) {}

    void traceCompleteAnchor(TrAnchor* anchor) { trAnchorComplete(anchor, trace); }

    // A socket is mapped from the start, to its own address.
    bool mapped() { return true; }

    void mappedAddSignalable(PbSignalable* signalable) { pb___SignalableSignal(signalable); }

    void mappedDelSignalable(PbSignalable*) {}
};
}  // namespace in
