// How a map stack's back end is called: it puts a wrapper around the peer of each new channel or listener, and the
// wrapper finds the mapped address. Any thread may call. A null argument ends the process, unless it is optional.
#pragma once
#include "in/peer/in_tcp_channel_listener_peer.h"
#include "in/peer/in_udp_channel_peer.h"

extern "C" {
// These return the wrapper, or null to refuse.
using InMapStackPeerTryWrapTcpChannelPeerFunc = New<InTcpChannelPeer> (*)(PbObj* backend, InTcpChannelPeer* tcp,
                                                                          TrAnchor* optionalAnchor);
using InMapStackPeerTryWrapTcpChannelListenerPeerFunc =
    New<InTcpChannelListenerPeer> (*)(PbObj* backend, InTcpChannelListenerPeer* tclp, TrAnchor* optionalAnchor);
using InMapStackPeerTryWrapUdpChannelPeerFunc = New<InUdpChannelPeer> (*)(PbObj* backend, InUdpChannelPeer* ucp,
                                                                          TrAnchor* optionalAnchor);

PB_TYPE(InMapStackPeer, inMapStackPeer, in, IN_MAP_STACK_PEER);
New<InMapStackPeer> inMapStackPeerCreate(
    PbObj* backend, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InMapStackPeerTryWrapTcpChannelPeerFunc tryWrapTcpChannelPeerFunc,
    InMapStackPeerTryWrapTcpChannelListenerPeerFunc tryWrapTcpChannelListenerPeerFunc,
    InMapStackPeerTryWrapUdpChannelPeerFunc tryWrapUdpChannelPeerFunc);
New<PbObj> inMapStackPeerBackend(InMapStackPeer* peer);

// Each calls its function with the back end.
void inMapStackPeerTraceCompleteAnchor(InMapStackPeer* peer, TrAnchor* anchor);
New<InTcpChannelPeer> inMapStackPeerTryWrapTcpChannelPeer(InMapStackPeer* peer, InTcpChannelPeer* tcp,
                                                          TrAnchor* optionalAnchor);
New<InTcpChannelListenerPeer> inMapStackPeerTryWrapTcpChannelListenerPeer(InMapStackPeer* peer,
                                                                          InTcpChannelListenerPeer* tclp,
                                                                          TrAnchor* optionalAnchor);
New<InUdpChannelPeer> inMapStackPeerTryWrapUdpChannelPeer(InMapStackPeer* peer, InUdpChannelPeer* ucp,
                                                          TrAnchor* optionalAnchor);
}
