/*
 * Wraps the functions of a multicast back end and their closure in one object. Creation checks and
 * stores them; from then on a call checks the peer and goes to the stored function with the
 * closure in front, and a result comes back as it is. Unlike the UDP channel peer, it has no send,
 * no mapped state and no socket file: datagrams flow one way, from the back end to the caller.
 * Destroying the peer calls the halt function.
 */
#include "in/peer/in_udp_mcast_peer.h"

struct InUdpMcastPeer : pb::Object<InUdpMcastPeer, in___sort_IN_UDP_MCAST_PEER> {
    // Keeps the back end's state alive while the peer exists; the stored functions get it as their
    // first argument.
    Ref<PbObj> closure;
    InPeerHaltFunc haltFunc;
    InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc;
    InUdpMcastPeerConfigurationFunc configurationFunc;
    InPeerStateFunc errorFunc;
    InPeerSignalableFunc errorAddSignalableFunc;
    InPeerSignalableFunc errorDelSignalableFunc;
    InUdpMcastPeerReceiveBytesFunc receiveBytesFunc;
    InPeerAlertableFunc receiveAddAlertableFunc;
    InPeerAlertableFunc receiveDelAlertableFunc;

    // Runs once per peer, when it is destroyed, and while closure is still held.
    ~InUdpMcastPeer() { haltFunc(closure); }
};

PB_DEFINE_TYPE(InUdpMcastPeer, inUdpMcastPeer, in, IN_UDP_MCAST_PEER);

New<InUdpMcastPeer> inUdpMcastPeerCreate(PbObj* closure, InPeerHaltFunc haltFunc,
                                         InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
                                         InUdpMcastPeerConfigurationFunc configurationFunc, InPeerStateFunc errorFunc,
                                         InPeerSignalableFunc errorAddSignalableFunc,
                                         InPeerSignalableFunc errorDelSignalableFunc,
                                         InUdpMcastPeerReceiveBytesFunc receiveBytesFunc,
                                         InPeerAlertableFunc receiveAddAlertableFunc,
                                         InPeerAlertableFunc receiveDelAlertableFunc) {
    // Once these checks have passed, the peer has no null function, which the destructor and the
    // forwarding calls rely on.
    PB_CHECK( haltFunc );
    PB_CHECK( traceCompleteAnchorFunc );
    PB_CHECK( configurationFunc );
    PB_CHECK( errorFunc );
    PB_CHECK( errorAddSignalableFunc );
    PB_CHECK( errorDelSignalableFunc );
    PB_CHECK( receiveBytesFunc );
    PB_CHECK( receiveAddAlertableFunc );
    PB_CHECK( receiveDelAlertableFunc );

    Ref<InUdpMcastPeer> peer = pb::make<InUdpMcastPeer>();
    peer->closure = closure;
    peer->haltFunc = haltFunc;
    peer->traceCompleteAnchorFunc = traceCompleteAnchorFunc;
    peer->configurationFunc = configurationFunc;
    peer->errorFunc = errorFunc;
    // The Add and Del functions of a pair have the same type, so a mix-up here would compile and
    // make a Del register a waiter.
    peer->errorAddSignalableFunc = errorAddSignalableFunc;
    peer->errorDelSignalableFunc = errorDelSignalableFunc;
    peer->receiveBytesFunc = receiveBytesFunc;
    peer->receiveAddAlertableFunc = receiveAddAlertableFunc;
    peer->receiveDelAlertableFunc = receiveDelAlertableFunc;
    return peer;
}

void inUdpMcastPeerTraceCompleteAnchor(InUdpMcastPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->traceCompleteAnchorFunc(peer->closure, anchor);
}

void inUdpMcastPeerConfiguration(InUdpMcastPeer* peer, Ref<InStack>* stack, Ref<InNwInterface>* interface,
                                 Ref<InUdpAddress>* address, int64_t* flags) {
    PB_CHECK( peer );
    peer->configurationFunc(peer->closure, stack, interface, address, flags);
}

// Asks the back end anew at each call; the peer does not remember an earlier error.
int inUdpMcastPeerError(InUdpMcastPeer* peer) {
    PB_CHECK( peer );
    return peer->errorFunc(peer->closure);
}

void inUdpMcastPeerErrorAddSignalable(InUdpMcastPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorAddSignalableFunc(peer->closure, signalable);
}

void inUdpMcastPeerErrorDelSignalable(InUdpMcastPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorDelSignalableFunc(peer->closure, signalable);
}

// remoteAddress and bytesReceived are passed on unchecked, as is maxByteCount, so their rules are
// those of receiveBytesFunc.
int inUdpMcastPeerReceiveBytes(InUdpMcastPeer* peer, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes,
                               int64_t maxByteCount, int64_t* bytesReceived) {
    PB_CHECK( peer );
    return peer->receiveBytesFunc(peer->closure, remoteAddress, bytes, maxByteCount, bytesReceived);
}

void inUdpMcastPeerReceiveAddAlertable(InUdpMcastPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->receiveAddAlertableFunc(peer->closure, alertable);
}

void inUdpMcastPeerReceiveDelAlertable(InUdpMcastPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->receiveDelAlertableFunc(peer->closure, alertable);
}
