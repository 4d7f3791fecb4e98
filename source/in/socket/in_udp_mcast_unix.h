// The back end of a multicast receiver that is a socket of the operating system. Any thread may call. The arguments and
// the failures are those of inUdpMcastTryCreate.
#pragma once
#include "in/peer/in_udp_mcast_peer.h"

extern "C" {
PB_TYPE(InUdpMcastUnixClosure, in___UdpMcastUnixClosure, in, IN___UDP_MCAST_UNIX_CLOSURE);
New<InUdpMcastPeer> in___UdpMcastUnixTryCreate(InStack* stack, InUdpAddress* address, int64_t flags,
                                               TrAnchor* optionalAnchor);
}
