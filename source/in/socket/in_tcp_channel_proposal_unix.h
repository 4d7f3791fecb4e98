// The back end of a proposal that is a socket of the operating system. Any thread may call.
#pragma once
#include "in/peer/in_tcp_channel_proposal_peer.h"

struct InQosStack;

extern "C" {
PB_TYPE(InTcpChannelProposalUnixClosure, in___TcpChannelProposalUnixClosure, in,
        IN___TCP_CHANNEL_PROPOSAL_UNIX_CLOSURE);

// Takes over the descriptor of an accepted connection. When that has been reset already, it is closed and the result is
// null. A null stack or a negative descriptor ends the process.
New<InTcpChannelProposalPeer> in___TcpChannelProposalUnixTryCreateWithSocket(InStack* stack,
                                                                             InQosStack* optionalQosStack, int sock,
                                                                             int64_t flags, TrAnchor* optionalAnchor);
}
