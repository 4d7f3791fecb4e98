// The back end of a UDP channel that is a socket of the operating system. Any thread may call. The arguments and the
// failures are those of the creators in in_udp_channel.h.
#pragma once
#include "in/peer/in_udp_channel_peer.h"

struct InQosStack;

extern "C" {
void in___UdpChannelUnixStartup();
void in___UdpChannelUnixShutdown();

PB_TYPE(InUdpChannelUnixClosure, in___UdpChannelUnixClosure, in, IN___UDP_CHANNEL_UNIX_CLOSURE);
New<InUdpChannelPeer> in___UdpChannelUnixTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                   int64_t optionalLocalPort, int64_t flags, TrAnchor* optionalAnchor);
int in___UdpChannelUnixTryCreateRtpRtcp(Ref<InUdpChannelPeer>* rtp, Ref<InUdpChannelPeer>* rtcp, InStack* stack,
                                        InQosStack* optionalQosStack, int64_t flags, TrAnchor* optionalAnchor);
}
