// The back end of an incoming connection that is not accepted yet; see in_peer.h. Accepting works once: every later
// call returns null.
#pragma once
#include "in/peer/in_tcp_channel_peer.h"

extern "C" {
using InTcpChannelProposalPeerConfigurationFunc = void (*)(PbObj* closure, Ref<InStack>* stack,
                                                           Ref<InTcpAddress>* localAddress,
                                                           Ref<InTcpAddress>* remoteAddress, int64_t* flags);
using InTcpChannelProposalPeerAcceptFunc = New<InTcpChannelPeer> (*)(PbObj* closure);

PB_TYPE(InTcpChannelProposalPeer, inTcpChannelProposalPeer, in, IN_TCP_CHANNEL_PROPOSAL_PEER);
// The four functions are required, while closure is not checked and reaches them as given. The
// peer holds a reference to closure until it is destroyed, and calls haltFunc at that point.
New<InTcpChannelProposalPeer> inTcpChannelProposalPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InTcpChannelProposalPeerConfigurationFunc configurationFunc, InTcpChannelProposalPeerAcceptFunc acceptFunc);

void inTcpChannelProposalPeerTraceCompleteAnchor(InTcpChannelProposalPeer* peer, TrAnchor* anchor);
// The four output pointers go to configurationFunc without a check, so that function decides which
// of them may be null.
void inTcpChannelProposalPeerConfiguration(InTcpChannelProposalPeer* peer, Ref<InStack>* stack,
                                           Ref<InTcpAddress>* localAddress, Ref<InTcpAddress>* remoteAddress,
                                           int64_t* flags);
// The result comes straight from acceptFunc; callers must be ready for null.
New<InTcpChannelPeer> inTcpChannelProposalPeerAccept(InTcpChannelProposalPeer* peer);
}
