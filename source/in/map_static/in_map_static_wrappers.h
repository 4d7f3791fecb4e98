// Peers that stand around the peer of a channel or listener and map its local address. All traffic goes to the inner
// peer. A wrapper is not mapped when it is created, even if the result is known: a process takes that over a moment
// later, as it does the inner peer's end and error. A mapping that fails is an error, and after an end or an error the
// wrapper never becomes mapped.
//
// Any thread may call, and the result is never null. A null argument ends the process, unless it is optional.
#pragma once
#include "in/map_static/in_map_static_stack.h"
#include "in/peer/in_tcp_channel_listener_peer.h"
#include "in/peer/in_udp_channel_peer.h"

extern "C" {
PB_TYPE(InMapStaticTcpChannelClosure, in___MapStaticTcpChannelClosure, in, IN___MAP_STATIC_TCP_CHANNEL_CLOSURE);
New<InTcpChannelPeer> in___MapStaticTryWrapTcpChannelPeer(InMapStaticStack* stack, InTcpChannelPeer* tcp,
                                                          TrAnchor* optionalAnchor);

PB_TYPE(InMapStaticTcpChannelListenerClosure, in___MapStaticTcpChannelListenerClosure, in,
        IN___MAP_STATIC_TCP_CHANNEL_LISTENER_CLOSURE);
New<InTcpChannelListenerPeer> in___MapStaticTryWrapTcpChannelListenerPeer(InMapStaticStack* stack,
                                                                          InTcpChannelListenerPeer* tclp,
                                                                          TrAnchor* optionalAnchor);

PB_TYPE(InMapStaticUdpChannelClosure, in___MapStaticUdpChannelClosure, in, IN___MAP_STATIC_UDP_CHANNEL_CLOSURE);
New<InUdpChannelPeer> in___MapStaticTryWrapUdpChannelPeer(InMapStaticStack* stack, InUdpChannelPeer* ucp,
                                                          TrAnchor* optionalAnchor);
}
