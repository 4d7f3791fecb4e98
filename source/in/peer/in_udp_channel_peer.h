// The back end of a UDP channel; see in_peer.h. What its functions mean is told in in_udp_channel.h.
#pragma once
#include "in/endpoint/in_udp_address.h"
#include "in/peer/in_peer.h"

// A declaration is enough here, since the header uses nothing but pointers to it; the source file
// includes the full type for its Ref member.
struct UnixFile;

extern "C" {
using InUdpChannelPeerConfigurationFunc = void (*)(PbObj* closure, Ref<InStack>* stack, Ref<InUdpAddress>* localAddress,
                                                   int64_t* flags);
using InUdpChannelPeerMappedLocalAddressFunc = New<InUdpAddress> (*)(PbObj* closure);
using InUdpChannelPeerSendBytesFunc = void (*)(PbObj* closure, InUdpAddress* remoteAddress, const uint8_t* bytes,
                                               int64_t byteCount);
using InUdpChannelPeerReceiveBytesFunc = int (*)(PbObj* closure, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes,
                                                 int64_t maxByteCount, int64_t* bytesReceived);

PB_TYPE(InUdpChannelPeer, inUdpChannelPeer, in, IN_UDP_CHANNEL_PEER);
// Each function parameter is required; closure is the one argument not checked. Pass the functions
// in exactly this order: several share a type, so exchanging errorFunc with mappedFunc, for
// example, still compiles.
New<InUdpChannelPeer> inUdpChannelPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InUdpChannelPeerConfigurationFunc configurationFunc, InPeerStateFunc errorFunc,
    InPeerSignalableFunc errorAddSignalableFunc, InPeerSignalableFunc errorDelSignalableFunc,
    InPeerStateFunc mappedFunc, InPeerSignalableFunc mappedAddSignalableFunc,
    InPeerSignalableFunc mappedDelSignalableFunc, InUdpChannelPeerMappedLocalAddressFunc mappedLocalAddressFunc,
    InUdpChannelPeerSendBytesFunc sendBytesFunc, InUdpChannelPeerReceiveBytesFunc receiveBytesFunc,
    InPeerAlertableFunc receiveAddAlertableFunc, InPeerAlertableFunc receiveDelAlertableFunc);

void inUdpChannelPeerTraceCompleteAnchor(InUdpChannelPeer* peer, TrAnchor* anchor);
// The output pointers are forwarded unchecked; whether one may be null is up to configurationFunc.
void inUdpChannelPeerConfiguration(InUdpChannelPeer* peer, Ref<InStack>* stack, Ref<InUdpAddress>* localAddress,
                                   int64_t* flags);

int inUdpChannelPeerError(InUdpChannelPeer* peer);
// Add and Del forward to separate functions of the back end, which must agree on how a signalable
// is registered.
void inUdpChannelPeerErrorAddSignalable(InUdpChannelPeer* peer, PbSignalable* signalable);
void inUdpChannelPeerErrorDelSignalable(InUdpChannelPeer* peer, PbSignalable* signalable);

int inUdpChannelPeerMapped(InUdpChannelPeer* peer);
void inUdpChannelPeerMappedAddSignalable(InUdpChannelPeer* peer, PbSignalable* signalable);
void inUdpChannelPeerMappedDelSignalable(InUdpChannelPeer* peer, PbSignalable* signalable);
// The peer does not test the mapped state first, so mappedLocalAddressFunc must cope with a call
// that comes before the mapping.
New<InUdpAddress> inUdpChannelPeerMappedLocalAddress(InUdpChannelPeer* peer);

// Returns nothing, so a failed send cannot be reported by this call.
void inUdpChannelPeerSendBytes(InUdpChannelPeer* peer, InUdpAddress* remoteAddress, const uint8_t* bytes,
                               int64_t byteCount);
int inUdpChannelPeerReceiveBytes(InUdpChannelPeer* peer, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes,
                                 int64_t maxByteCount, int64_t* bytesReceived);
void inUdpChannelPeerReceiveAddAlertable(InUdpChannelPeer* peer, PbAlertable* alertable);
void inUdpChannelPeerReceiveDelAlertable(InUdpChannelPeer* peer, PbAlertable* alertable);
}

namespace in {
// A peer whose datagrams go to and from a socket unchanged may name that socket before it is handed out. Its channel
// then moves datagrams with plain addresses through the socket itself. Other peers have none: the result is null.
void setSocketFile(InUdpChannelPeer* peer, UnixFile* optionalFile);
// The pointer is borrowed: the peer keeps the reference, so it must outlive the use, or the caller
// takes a Ref of its own.
UnixFile* socketFile(InUdpChannelPeer* peer);
}  // namespace in
