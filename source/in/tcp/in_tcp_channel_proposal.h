// An incoming TCP connection that a listener has handed out. Its user looks at the addresses, and either accepts it or
// releases it, which closes the connection. Any thread may call. A null argument ends the process, unless it is
// optional.
#pragma once
#include "in/peer/in_tcp_channel_proposal_peer.h"
#include "in/tcp/in_tcp_channel.h"

extern "C" {
PB_TYPE(InTcpChannelProposal, inTcpChannelProposal, in, IN_TCP_CHANNEL_PROPOSAL);

// Null when the filter rejects the remote address.
New<InTcpChannelProposal> in___TcpChannelProposalTryCreateWithPeer(InStack* stack, InQosStack* optionalQosStack,
                                                                   InMapStack* optionalMapStack,
                                                                   InFilter* optionalFilter,
                                                                   InTcpChannelProposalPeer* peer,
                                                                   TrAnchor* optionalAnchor);

// These never change, and the channel gets them. An optional part that the listener does not have is null.
void inTcpChannelProposalTraceCompleteAnchor(InTcpChannelProposal* prop, TrAnchor* anchor);
New<InStack> inTcpChannelProposalStack(InTcpChannelProposal* prop);
New<InQosStack> inTcpChannelProposalQosStack(InTcpChannelProposal* prop);
int inTcpChannelProposalHasQosStack(InTcpChannelProposal* prop);
New<InMapStack> inTcpChannelProposalMapStack(InTcpChannelProposal* prop);
int inTcpChannelProposalHasMapStack(InTcpChannelProposal* prop);
New<InFilter> inTcpChannelProposalFilter(InTcpChannelProposal* prop);
int inTcpChannelProposalHasFilter(InTcpChannelProposal* prop);
New<InTcpChannelProposalPeer> inTcpChannelProposalPeer(InTcpChannelProposal* prop);
New<InTcpAddress> inTcpChannelProposalLocalAddress(InTcpChannelProposal* prop);
int64_t inTcpChannelProposalFlags(InTcpChannelProposal* prop);
New<InTcpAddress> inTcpChannelProposalRemoteAddress(InTcpChannelProposal* prop);

// Works once: every later call returns null. The first returns null, and closes the connection, when the stack is down
// or the map stack has no back end.
New<InTcpChannel> inTcpChannelProposalAccept(InTcpChannelProposal* prop);
}
