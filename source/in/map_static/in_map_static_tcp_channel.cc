#include "in/map_static/in_map_static_closure.h"
#include "in/map_static/in_map_static_wrappers.h"

struct InMapStaticTcpChannelClosure
    : pb::Object<InMapStaticTcpChannelClosure, in___sort_IN___MAP_STATIC_TCP_CHANNEL_CLOSURE>,
      in::WrapperClosure<in::TcpMapping> {
    Ref<InTcpChannelPeer> inner;
    pb::Latch hasEnded;

    using WrapperClosure::WrapperClosure;

    bool end() { return hasEnded.isSet() || hasFailed.isSet(); }

    void endAddSignalable(PbSignalable* waiter) { hasEnded.add(waiter); }

    void endDelSignalable(PbSignalable* waiter) { hasEnded.del(waiter); }
};

PB_DEFINE_TYPE(InMapStaticTcpChannelClosure, in___MapStaticTcpChannelClosure, in, IN___MAP_STATIC_TCP_CHANNEL_CLOSURE);

using Closure = InMapStaticTcpChannelClosure;

static constexpr in::WrapperNames names = {
    .stream = "IN___MAP_STATIC_TCP_CHANNEL",
    .processFunction = "in___MapStaticTcpChannelClosureProcessFunc",
    .haltFunction = "in___MapStaticTcpChannelClosureHaltFunc",
};

static void run(PbObj* argument) {
    Closure* clo = pb::from<Closure>(argument);
    if (clo->end()) return;
    inTcpChannelPeerEndAddSignalable(clo->inner, clo->signalable);

    // The end is read first: an error that came between the two questions would otherwise look like an orderly close.
    bool innerHasEnded = inTcpChannelPeerEnd(clo->inner);
    if (inTcpChannelPeerError(clo->inner)) {
        clo->fail("inTcpChannelPeerError(): true");
    } else if (innerHasEnded) {
        tr::line(clo->trace, "[in___MapStaticTcpChannelClosureProcessFunc()] inTcpChannelPeerEnd(): true");
    } else {
        clo->followMapping();
    }

    if (innerHasEnded || clo->error()) clo->hasEnded.set();
}

static New<InTcpChannelPeer> createPeer(Closure* clo) {
    using in::forward;
    using in::slot;
    return inTcpChannelPeerCreate(
        clo, slot<Closure, &Closure::halt>, slot<Closure, &Closure::traceCompleteAnchor>,
        forward<Closure, inTcpChannelPeerConfiguration>, slot<Closure, &Closure::end>,
        slot<Closure, &Closure::endAddSignalable>, slot<Closure, &Closure::endDelSignalable>,
        slot<Closure, &Closure::error>, slot<Closure, &Closure::errorAddSignalable>,
        slot<Closure, &Closure::errorDelSignalable>, slot<Closure, &Closure::mapped>,
        slot<Closure, &Closure::mappedAddSignalable>, slot<Closure, &Closure::mappedDelSignalable>,
        slot<Closure, &Closure::mappedLocalAddress>, forward<Closure, inTcpChannelPeerActive>,
        forward<Closure, inTcpChannelPeerActiveAddSignalable>, forward<Closure, inTcpChannelPeerActiveDelSignalable>,
        forward<Closure, inTcpChannelPeerSendBytes>, forward<Closure, inTcpChannelPeerSendAddAlertable>,
        forward<Closure, inTcpChannelPeerSendDelAlertable>, forward<Closure, inTcpChannelPeerReceiveBytes>,
        forward<Closure, inTcpChannelPeerReceiveAddAlertable>, forward<Closure, inTcpChannelPeerReceiveDelAlertable>,
        forward<Closure, inTcpChannelPeerTerminate>);
}

New<InTcpChannelPeer> in___MapStaticTryWrapTcpChannelPeer(InMapStaticStack* stack, InTcpChannelPeer* tcp,
                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( tcp );
    Ref<InStack> networkStack;
    Ref<InTcpAddress> localAddress;
    inTcpChannelPeerConfiguration(tcp, &networkStack, &localAddress, nullptr, nullptr);

    Ref<Closure> clo = pb::make<Closure>(names, optionalAnchor);
    clo->inner = tcp;
    clo->startMapping(stack, networkStack, localAddress);
    Ref<InTcpChannelPeer> wrapper = createPeer(clo);
    clo->startProcess(run, clo);
    return wrapper;
}
