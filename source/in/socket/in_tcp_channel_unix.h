// The back end of a TCP channel that is a socket of the operating system. Any thread may call.
#pragma once
#include "in/peer/in_tcp_channel_peer.h"

struct InQosStack;

extern "C" {
void in___TcpChannelUnixStartup();
void in___TcpChannelUnixShutdown();  // only when no back end is left

PB_TYPE(InTcpChannelUnixClosure, in___TcpChannelUnixClosure, in, IN___TCP_CHANNEL_UNIX_CLOSURE);

// Either begins to connect to the remote address, or takes over the connected descriptor sock; the other of the two is
// null or -1, and a descriptor comes without a local port. Anything else ends the process. The result is null, and the
// trace tells why, when the stack is down or the socket fails. The descriptor is closed then.
New<InTcpChannelPeer> in___TcpChannelUnixTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                   int64_t optionalLocalPort, InTcpAddress* remoteAddress, int sock,
                                                   int64_t flags, TrAnchor* optionalAnchor);

// See in___TcpChannelWatchPeer. A peer that was not made here is never lost.
int64_t in___TcpChannelUnixWatchPeer(InTcpChannelPeer* tcp, int isWatched);
}
