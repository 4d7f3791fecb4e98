// The back end of a TCP listener; see in_peer.h. What its functions mean is told in in_tcp_channel_listener.h.
#pragma once
#include "in/peer/in_tcp_channel_proposal_peer.h"

extern "C" {
using InTcpChannelListenerPeerConfigurationFunc = void (*)(PbObj* closure, Ref<InStack>* stack,
                                                           Ref<InTcpAddress>* localAddress, int64_t* flags);
using InTcpChannelListenerPeerMappedLocalAddressFunc = New<InTcpAddress> (*)(PbObj* closure);
using InTcpChannelListenerPeerListenFunc = New<InTcpChannelProposalPeer> (*)(PbObj* closure);

PB_TYPE(InTcpChannelListenerPeer, inTcpChannelListenerPeer, in, IN_TCP_CHANNEL_LISTENER_PEER);
New<InTcpChannelListenerPeer> inTcpChannelListenerPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InTcpChannelListenerPeerConfigurationFunc configurationFunc, InPeerStateFunc errorFunc,
    InPeerSignalableFunc errorAddSignalableFunc, InPeerSignalableFunc errorDelSignalableFunc,
    InPeerStateFunc mappedFunc, InPeerSignalableFunc mappedAddSignalableFunc,
    InPeerSignalableFunc mappedDelSignalableFunc, InTcpChannelListenerPeerMappedLocalAddressFunc mappedLocalAddressFunc,
    InTcpChannelListenerPeerListenFunc listenFunc, InPeerAlertableFunc listenAddAlertableFunc,
    InPeerAlertableFunc listenDelAlertableFunc);

void inTcpChannelListenerPeerTraceCompleteAnchor(InTcpChannelListenerPeer* peer, TrAnchor* anchor);
void inTcpChannelListenerPeerConfiguration(InTcpChannelListenerPeer* peer, Ref<InStack>* stack,
                                           Ref<InTcpAddress>* localAddress, int64_t* flags);

int inTcpChannelListenerPeerError(InTcpChannelListenerPeer* peer);
void inTcpChannelListenerPeerErrorAddSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable);
void inTcpChannelListenerPeerErrorDelSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable);

int inTcpChannelListenerPeerMapped(InTcpChannelListenerPeer* peer);
void inTcpChannelListenerPeerMappedAddSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable);
void inTcpChannelListenerPeerMappedDelSignalable(InTcpChannelListenerPeer* peer, PbSignalable* signalable);
New<InTcpAddress> inTcpChannelListenerPeerMappedLocalAddress(InTcpChannelListenerPeer* peer);

New<InTcpChannelProposalPeer> inTcpChannelListenerPeerListen(InTcpChannelListenerPeer* peer);
void inTcpChannelListenerPeerListenAddAlertable(InTcpChannelListenerPeer* peer, PbAlertable* alertable);
void inTcpChannelListenerPeerListenDelAlertable(InTcpChannelListenerPeer* peer, PbAlertable* alertable);
}
