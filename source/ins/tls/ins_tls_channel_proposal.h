// A connection that has come in at a TLS listener. Releasing it without accepting closes the connection.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "ins/tls/ins_tls_channel.h"

struct InTcpChannelProposal;

extern "C" {
PB_TYPE(InsTlsChannelProposal, insTlsChannelProposal, ins, INS_TLS_CHANNEL_PROPOSAL);
New<InsTlsChannelProposal> ins___TlsChannelProposalCreate(InsStack* stack, InTcpChannelProposal* tcpProp,
                                                          TrAnchor* optionalAnchor);
void insTlsChannelProposalTraceCompleteAnchor(InsTlsChannelProposal* prop, TrAnchor* anchor);

New<InTcpAddress> insTlsChannelProposalLocalAddress(InsTlsChannelProposal* prop);
New<InTcpAddress> insTlsChannelProposalRemoteAddress(InsTlsChannelProposal* prop);
int64_t insTlsChannelProposalFlags(InsTlsChannelProposal* prop);  // IN_TCP_FLAG_*

// A server channel whose handshake has begun. Null when the proposal was accepted before, when the TCP channel can't be
// made, or when the stack has no TLS context.
New<InsTlsChannel> insTlsChannelProposalAccept(InsTlsChannelProposal* prop, InsPolicy* optionalPolicy);
}
