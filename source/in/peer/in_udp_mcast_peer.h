// The back end of a multicast receiver; see in_peer.h. What its functions mean is told in in_udp_mcast.h.
#pragma once
#include "in/endpoint/in_udp_address.h"
#include "in/peer/in_peer.h"

// Appears here just as the argument of Ref in pointer types, so its full definition is not needed.
struct InNwInterface;

extern "C" {
using InUdpMcastPeerConfigurationFunc = void (*)(PbObj* closure, Ref<InStack>* stack, Ref<InNwInterface>* interface,
                                                 Ref<InUdpAddress>* address, int64_t* flags);
using InUdpMcastPeerReceiveBytesFunc = int (*)(PbObj* closure, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes,
                                               int64_t maxByteCount, int64_t* bytesReceived);

PB_TYPE(InUdpMcastPeer, inUdpMcastPeer, in, IN_UDP_MCAST_PEER);
// The nine functions must be non-null, while closure is not checked and has to be something they
// accept. The peer takes its own reference to closure.
New<InUdpMcastPeer> inUdpMcastPeerCreate(PbObj* closure, InPeerHaltFunc haltFunc,
                                         InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
                                         InUdpMcastPeerConfigurationFunc configurationFunc, InPeerStateFunc errorFunc,
                                         InPeerSignalableFunc errorAddSignalableFunc,
                                         InPeerSignalableFunc errorDelSignalableFunc,
                                         InUdpMcastPeerReceiveBytesFunc receiveBytesFunc,
                                         InPeerAlertableFunc receiveAddAlertableFunc,
                                         InPeerAlertableFunc receiveDelAlertableFunc);

void inUdpMcastPeerTraceCompleteAnchor(InUdpMcastPeer* peer, TrAnchor* anchor);
// The four outputs come from a single call to configurationFunc, so whether they belong together
// as one snapshot is decided there.
void inUdpMcastPeerConfiguration(InUdpMcastPeer* peer, Ref<InStack>* stack, Ref<InNwInterface>* interface,
                                 Ref<InUdpAddress>* address, int64_t* flags);

int inUdpMcastPeerError(InUdpMcastPeer* peer);
// The peer does not look at the error state first, so errorAddSignalableFunc has to deal with a
// signalable added after the error.
void inUdpMcastPeerErrorAddSignalable(InUdpMcastPeer* peer, PbSignalable* signalable);
void inUdpMcastPeerErrorDelSignalable(InUdpMcastPeer* peer, PbSignalable* signalable);

int inUdpMcastPeerReceiveBytes(InUdpMcastPeer* peer, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes,
                               int64_t maxByteCount, int64_t* bytesReceived);
void inUdpMcastPeerReceiveAddAlertable(InUdpMcastPeer* peer, PbAlertable* alertable);
// A Del must go to the same peer as its Add, since the peer just forwards to its own closure.
void inUdpMcastPeerReceiveDelAlertable(InUdpMcastPeer* peer, PbAlertable* alertable);
}
