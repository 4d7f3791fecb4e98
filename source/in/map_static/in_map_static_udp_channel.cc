#include "in/map_static/in_map_static_closure.h"
#include "in/map_static/in_map_static_wrappers.h"

struct InMapStaticUdpChannelClosure
    : pb::Object<InMapStaticUdpChannelClosure, in___sort_IN___MAP_STATIC_UDP_CHANNEL_CLOSURE>,
      in::WrapperClosure<in::UdpMapping> {
    Ref<InUdpChannelPeer> inner;

    using WrapperClosure::WrapperClosure;
};

PB_DEFINE_TYPE(InMapStaticUdpChannelClosure, in___MapStaticUdpChannelClosure, in, IN___MAP_STATIC_UDP_CHANNEL_CLOSURE);

using Closure = InMapStaticUdpChannelClosure;

static constexpr in::WrapperNames names = {
    .stream = "IN___MAP_STATIC_UDP_CHANNEL",
    .processFunction = "in___MapStaticUdpChannelClosureProcessFunc",
    .haltFunction = "in___MapStaticUdpChannelClosureHaltFunc",
};

static void run(PbObj* argument) {
    Closure* clo = pb::from<Closure>(argument);
    if (clo->error()) return;

    // Each run registers anew, because an error that used up the last registration may have passed.
    inUdpChannelPeerErrorAddSignalable(clo->inner, clo->signalable);
    if (inUdpChannelPeerError(clo->inner)) clo->fail("inUdpChannelPeerError(): true");
    else clo->followMapping();
}

static New<InUdpChannelPeer> createPeer(Closure* clo) {
    using in::forward;
    using in::slot;
    return inUdpChannelPeerCreate(
        clo, slot<Closure, &Closure::halt>, slot<Closure, &Closure::traceCompleteAnchor>,
        forward<Closure, inUdpChannelPeerConfiguration>, slot<Closure, &Closure::error>,
        slot<Closure, &Closure::errorAddSignalable>, slot<Closure, &Closure::errorDelSignalable>,
        slot<Closure, &Closure::mapped>, slot<Closure, &Closure::mappedAddSignalable>,
        slot<Closure, &Closure::mappedDelSignalable>, slot<Closure, &Closure::mappedLocalAddress>,
        forward<Closure, inUdpChannelPeerSendBytes>, forward<Closure, inUdpChannelPeerReceiveBytes>,
        forward<Closure, inUdpChannelPeerReceiveAddAlertable>, forward<Closure, inUdpChannelPeerReceiveDelAlertable>);
}

New<InUdpChannelPeer> in___MapStaticTryWrapUdpChannelPeer(InMapStaticStack* stack, InUdpChannelPeer* ucp,
                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( ucp );
    Ref<InStack> networkStack;
    Ref<InUdpAddress> localAddress;
    inUdpChannelPeerConfiguration(ucp, &networkStack, &localAddress, nullptr);

    Ref<Closure> clo = pb::make<Closure>(names, optionalAnchor);
    clo->inner = ucp;
    clo->startMapping(stack, networkStack, localAddress);
    Ref<InUdpChannelPeer> wrapper = createPeer(clo);
    in::setSocketFile(wrapper, in::socketFile(ucp));
    clo->startProcess(run, clo);
    return wrapper;
}
