/*
 * Presents a waiting connection to the user, who can look at its addresses and flags before
 * accepting it. Creation copies these from the peer and asks the filter, so a refused connection
 * never becomes a proposal. Accepting gets a channel peer from the proposal's peer and builds a
 * channel over it with the same stacks and filter.
 */
#include "in/tcp/in_tcp_channel_proposal.h"
#include "in/channel/in_channel_parts.h"
#include "pb/object/pb_record.h"

// No field changes after creation.
struct InTcpChannelProposal : pb::Object<InTcpChannelProposal, in___sort_IN_TCP_CHANNEL_PROPOSAL>, in::ChannelParts {
    // Kept for as long as the proposal lives, since accepting goes through it.
    Ref<InTcpChannelProposalPeer> peer;
    Ref<InTcpAddress> localAddress;
    Ref<InTcpAddress> remoteAddress;
    int64_t flags = IN_TCP_FLAGS_NONE;

    using ChannelParts::ChannelParts;
};

PB_DEFINE_TYPE(InTcpChannelProposal, inTcpChannelProposal, in, IN_TCP_CHANNEL_PROPOSAL);

New<InTcpChannelProposal> in___TcpChannelProposalTryCreateWithPeer(InStack* stack, InQosStack* optionalQosStack,
                                                                   InMapStack* optionalMapStack,
                                                                   InFilter* optionalFilter,
                                                                   InTcpChannelProposalPeer* peer,
                                                                   TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( peer );
    // Made before the filter is asked, so that a refusal leaves a trace with both addresses and
    // the flags.
    Ref prop = pb::make<InTcpChannelProposal>("IN_TCP_CHANNEL_PROPOSAL", stack, optionalQosStack, optionalMapStack,
                                              optionalFilter, optionalAnchor);
    prop->peer = peer;
    // Fills remoteAddress, which is null until now, so it must precede the filter check.
    inTcpChannelProposalPeerConfiguration(peer, nullptr, &prop->localAddress, &prop->remoteAddress, &prop->flags);
    inTcpChannelProposalPeerTraceCompleteAnchor(peer, tr::anchor(prop->trace, TR_ANCHOR_IS));
    tr::set(prop->trace, "inLocalTcpAddress", prop->localAddress);
    tr::set(prop->trace, "inRemoteTcpAddress", prop->remoteAddress);
    tr::set(prop->trace, "inTcpFlags", inTcpFlagsToString(prop->flags));

    // Without a filter every address passes. The channel made later doesn't ask the filter again,
    // so an address has to be refused here.
    if (optionalFilter && !inFilterCheckTcpAddress(optionalFilter, prop->remoteAddress)) {
        tr::fail(prop->trace, "[in___TcpChannelProposalTryCreateWithPeer()] inFilterCheckTcpAddress(): false");
        tr::set(prop->trace, "inFilteredTcpAddress", prop->remoteAddress);
        return nullptr;
    }
    return prop;
}

void inTcpChannelProposalTraceCompleteAnchor(InTcpChannelProposal* prop, TrAnchor* anchor) {
    PB_CHECK( prop );
    trAnchorComplete(anchor, prop->trace);
}

PB_GET(inTcpChannelProposal, prop, Stack, stack);
PB_GET(inTcpChannelProposal, prop, QosStack, qosStack);
PB_HAS(inTcpChannelProposal, prop, QosStack, qosStack);
PB_GET(inTcpChannelProposal, prop, MapStack, mapStack);
PB_HAS(inTcpChannelProposal, prop, MapStack, mapStack);
PB_GET(inTcpChannelProposal, prop, Filter, filter);
PB_HAS(inTcpChannelProposal, prop, Filter, filter);
PB_GET(inTcpChannelProposal, prop, Peer, peer);
PB_GET(inTcpChannelProposal, prop, Flags, flags);
PB_GET(inTcpChannelProposal, prop, LocalAddress, localAddress);
PB_GET(inTcpChannelProposal, prop, RemoteAddress, remoteAddress);

// Null has two causes: the peer yields no connection, or the channel can't be mapped. In the
// second case the reference to the channel peer held here is released on return.
New<InTcpChannel> inTcpChannelProposalAccept(InTcpChannelProposal* prop) {
    PB_CHECK( prop );
    Ref<InTcpChannelPeer> channelPeer = inTcpChannelProposalPeerAccept(prop->peer);
    if (!channelPeer) return nullptr;
    // The filter is handed on only for the channel to keep. The anchor links the two traces, so a
    // connection can be followed from proposal to channel.
    return in___TcpChannelTryCreateWithPeer(prop->stack, prop->qosStack, prop->mapStack, prop->filter, channelPeer,
                                            tr::anchor(prop->trace, TR_ANCHOR_LEADS_TO));
}
