#include "in/peer/in_tcp_channel_listener_peer.h"

struct InTcpChannelListenerPeer : pb::Object<InTcpChannelListenerPeer, in___sort_IN_TCP_CHANNEL_LISTENER_PEER> {
    Ref<PbObj> closure;
    InPeerHaltFunc haltFunc;
    InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc;
    InTcpChannelListenerPeerConfigurationFunc configurationFunc;
    InPeerStateFunc errorFunc;
    InPeerSignalableFunc errorAddSignalableFunc;
    InPeerSignalableFunc errorDelSignalableFunc;
    InPeerStateFunc mappedFunc;
    InPeerSignalableFunc mappedAddSignalableFunc;
    InPeerSignalableFunc mappedDelSignalableFunc;
    InTcpChannelListenerPeerMappedLocalAddressFunc mappedLocalAddressFunc;
    InTcpChannelListenerPeerListenFunc listenFunc;
    InPeerAlertableFunc listenAddAlertableFunc;
    InPeerAlertableFunc listenDelAlertableFunc;

    ~InTcpChannelListenerPeer() { haltFunc(closure); }
};

PB_DEFINE_TYPE(InTcpChannelListenerPeer, inTcpChannelListenerPeer, in, IN_TCP_CHANNEL_LISTENER_PEER);

New<InTcpChannelListenerPeer> inTcpChannelListenerPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InTcpChannelListenerPeerConfigurationFunc configurationFunc, InPeerStateFunc errorFunc,
    InPeerSignalableFunc errorAddSignalableFunc, InPeerSignalableFunc errorDelSignalableFunc,
    InPeerStateFunc mappedFunc, InPeerSignalableFunc mappedAddSignalableFunc,
    InPeerSignalableFunc mappedDelSignalableFunc, InTcpChannelListenerPeerMappedLocalAddressFunc mappedLocalAddressFunc,
    InTcpChannelListenerPeerListenFunc listenFunc, InPeerAlertableFunc listenAddAlertableFunc,
    InPeerAlertableFunc listenDelAlertableFunc) {
    PB_CHECK( haltFunc );
    PB_CHECK( traceCompleteAnchorFunc );
    PB_CHECK( configurationFunc );
    PB_CHECK( errorFunc );
    PB_CHECK( errorAddSignalableFunc );
    PB_CHECK( errorDelSignalableFunc );
    PB_CHECK( mappedFunc );
    PB_CHECK( mappedAddSignalableFunc );
    PB_CHECK( mappedDelSignalableFunc );
    PB_CHECK( mappedLocalAddressFunc );
    PB_CHECK( listenFunc );
    PB_CHECK( listenAddAlertableFunc );
    PB_CHECK( listenDelAlertableFunc );

    Ref<InTcpChannelListenerPeer> peer = pb::make<InTcpChannelListenerPeer>();
    peer->closure = closure;
    peer->haltFunc = haltFunc;
    peer->traceCompleteAnchorFunc = traceCompleteAnchorFunc;
    peer->configurationFunc = configurationFunc;
    peer->errorFunc = errorFunc;
    peer->errorAddSignalableFunc = errorAddSignalableFunc;
    peer->errorDelSignalableFunc = errorDelSignalableFunc;
    peer->mappedFunc = mappedFunc;
    peer->mappedAddSignalableFunc = mappedAddSignalableFunc;
    peer->mappedDelSignalableFunc = mappedDelSignalableFunc;
    peer->mappedLocalAddressFunc = mappedLocalAddressFunc;
    peer->listenFunc = listenFunc;
    peer->listenAddAlertableFunc = listenAddAlertableFunc;
    peer->listenDelAlertableFunc = listenDelAlertableFunc;
    return peer;
}

void inTcpChannelListenerPeerTraceCompleteAnchor(InTcpChannelListenerPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->traceCompleteAnchorFunc(peer->closure, anchor);
}

void inTcpChannelListenerPeerConfiguration(InTcpChannelListenerPeer* peer, Ref<InStack>* stack,
                                           Ref<InTcpAddress>* localAddress, int64_t* flags) {
    PB_CHECK( peer );
    peer->configurationFunc(peer->closure, stack, localAddress, flags);
}

int inTcpChannelListenerPeerError(InTcpChannelListenerPeer* peer) {
    PB_CHECK( peer );
    return peer->errorFunc(peer->closure);
}

void inTcpChannelListenerPeerErrorAddSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelListenerPeerErrorDelSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorDelSignalableFunc(peer->closure, signalable);
}

int inTcpChannelListenerPeerMapped(InTcpChannelListenerPeer* peer) {
    PB_CHECK( peer );
    return peer->mappedFunc(peer->closure);
}

void inTcpChannelListenerPeerMappedAddSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->mappedAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelListenerPeerMappedDelSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->mappedDelSignalableFunc(peer->closure, signalable);
}

New<InTcpAddress> inTcpChannelListenerPeerMappedLocalAddress(InTcpChannelListenerPeer* peer) {
    PB_CHECK( peer );
    return peer->mappedLocalAddressFunc(peer->closure);
}

New<InTcpChannelProposalPeer> inTcpChannelListenerPeerListen(InTcpChannelListenerPeer* peer) {
    PB_CHECK( peer );
    return peer->listenFunc(peer->closure);
}

void inTcpChannelListenerPeerListenAddAlertable(InTcpChannelListenerPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->listenAddAlertableFunc(peer->closure, alertable);
}

void inTcpChannelListenerPeerListenDelAlertable(InTcpChannelListenerPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->listenDelAlertableFunc(peer->closure, alertable);
}
