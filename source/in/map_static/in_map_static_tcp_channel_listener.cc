#include "in/map_static/in_map_static_closure.h"
#include "in/map_static/in_map_static_wrappers.h"

struct InMapStaticTcpChannelListenerClosure
    : pb::Object<InMapStaticTcpChannelListenerClosure, in___sort_IN___MAP_STATIC_TCP_CHANNEL_LISTENER_CLOSURE>,
      in::WrapperClosure<in::TcpMapping> {
    Ref<InTcpChannelListenerPeer> inner;

    using WrapperClosure::WrapperClosure;
};

PB_DEFINE_TYPE(InMapStaticTcpChannelListenerClosure, in___MapStaticTcpChannelListenerClosure, in,
               IN___MAP_STATIC_TCP_CHANNEL_LISTENER_CLOSURE);

using Closure = InMapStaticTcpChannelListenerClosure;

static constexpr in::WrapperNames names = {
    .stream = "IN___MAP_STATIC_TCP_CHANNEL_LISTENER",
    .processFunction = "in___MapStaticTcpChannelListenerClosureProcessFunc",
    .haltFunction = "in___MapStaticTcpChannelListenerClosureHaltFunc",
};

static void run(PbObj* argument) {
    Closure* clo = pb::from<Closure>(argument);
    if (clo->error()) return;

    // Each run registers anew, because an error that used up the last registration may have passed.
    inTcpChannelListenerPeerErrorAddSignalable(clo->inner, clo->signalable);
    if (inTcpChannelListenerPeerError(clo->inner)) clo->fail("inTcpChannelListenerPeerError(): true");
    else clo->followMapping();
}

static New<InTcpChannelListenerPeer> createPeer(Closure* clo) {
    using in::forward;
    using in::slot;
    return inTcpChannelListenerPeerCreate(
        clo, slot<Closure, &Closure::halt>, slot<Closure, &Closure::traceCompleteAnchor>,
        forward<Closure, inTcpChannelListenerPeerConfiguration>, slot<Closure, &Closure::error>,
        slot<Closure, &Closure::errorAddSignalable>, slot<Closure, &Closure::errorDelSignalable>,
        slot<Closure, &Closure::mapped>, slot<Closure, &Closure::mappedAddSignalable>,
        slot<Closure, &Closure::mappedDelSignalable>, slot<Closure, &Closure::mappedLocalAddress>,
        forward<Closure, inTcpChannelListenerPeerListen>, forward<Closure, inTcpChannelListenerPeerListenAddAlertable>,
        forward<Closure, inTcpChannelListenerPeerListenDelAlertable>);
}

New<InTcpChannelListenerPeer> in___MapStaticTryWrapTcpChannelListenerPeer(InMapStaticStack* stack,
                                                                          InTcpChannelListenerPeer* tclp,
                                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( tclp );
    Ref<InStack> networkStack;
    Ref<InTcpAddress> localAddress;
    inTcpChannelListenerPeerConfiguration(tclp, &networkStack, &localAddress, nullptr);

    Ref<Closure> clo = pb::make<Closure>(names, optionalAnchor);
    clo->inner = tclp;
    clo->startMapping(stack, networkStack, localAddress);
    Ref<InTcpChannelListenerPeer> wrapper = createPeer(clo);
    clo->startProcess(run, clo);
    return wrapper;
}
