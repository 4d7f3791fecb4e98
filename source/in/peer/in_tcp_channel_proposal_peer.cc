/*
 * Turns a set of plain functions and a closure into an object for a TCP connection that waits to
 * be accepted. Create checks and stores the functions; the other calls check the peer and pass
 * their arguments on to the matching function, with the closure first. The peer holds no
 * connection state of its own, and its destructor calls the halt function.
 */
#include "in/peer/in_tcp_channel_proposal_peer.h"

struct InTcpChannelProposalPeer : pb::Object<InTcpChannelProposalPeer, in___sort_IN_TCP_CHANNEL_PROPOSAL_PEER> {
    Ref<PbObj> closure;
    InPeerHaltFunc haltFunc;
    InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc;
    InTcpChannelProposalPeerConfigurationFunc configurationFunc;
    InTcpChannelProposalPeerAcceptFunc acceptFunc;

    // The body runs before the members are destroyed, so closure is still referenced while
    // haltFunc uses it.
    ~InTcpChannelProposalPeer() { haltFunc(closure); }
};

PB_DEFINE_TYPE(InTcpChannelProposalPeer, inTcpChannelProposalPeer, in, IN_TCP_CHANNEL_PROPOSAL_PEER);

New<InTcpChannelProposalPeer> inTcpChannelProposalPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InTcpChannelProposalPeerConfigurationFunc configurationFunc, InTcpChannelProposalPeerAcceptFunc acceptFunc) {
    PB_CHECK( haltFunc );
    PB_CHECK( traceCompleteAnchorFunc );
    PB_CHECK( configurationFunc );
    PB_CHECK( acceptFunc );

    Ref<InTcpChannelProposalPeer> peer = pb::make<InTcpChannelProposalPeer>();
    peer->closure = closure;
    peer->haltFunc = haltFunc;
    peer->traceCompleteAnchorFunc = traceCompleteAnchorFunc;
    peer->configurationFunc = configurationFunc;
    peer->acceptFunc = acceptFunc;
    return peer;
}

void inTcpChannelProposalPeerTraceCompleteAnchor(InTcpChannelProposalPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->traceCompleteAnchorFunc(peer->closure, anchor);
}

void inTcpChannelProposalPeerConfiguration(InTcpChannelProposalPeer* peer, Ref<InStack>* stack,
                                           Ref<InTcpAddress>* localAddress, Ref<InTcpAddress>* remoteAddress,
                                           int64_t* flags) {
    PB_CHECK( peer );
    peer->configurationFunc(peer->closure, stack, localAddress, remoteAddress, flags);
}

// Nothing here records an earlier accept, so acceptFunc itself has to return null from the second
// call on.
New<InTcpChannelPeer> inTcpChannelProposalPeerAccept(InTcpChannelProposalPeer* peer) {
    PB_CHECK( peer );
    return peer->acceptFunc(peer->closure);
}
