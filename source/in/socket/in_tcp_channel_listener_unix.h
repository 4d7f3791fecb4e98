// The back end of a TCP listener that is a socket of the operating system. Any thread may call. The arguments and the
// failures are those of the creators in in_tcp_channel_listener.h.
#pragma once
#include "in/peer/in_tcp_channel_listener_peer.h"

struct InQosStack;

extern "C" {
void in___TcpChannelListenerUnixStartup();
void in___TcpChannelListenerUnixShutdown();

PB_TYPE(InTcpChannelListenerUnixClosure, in___TcpChannelListenerUnixClosure, in,
        IN___TCP_CHANNEL_LISTENER_UNIX_CLOSURE);
New<InTcpChannelListenerPeer> in___TcpChannelListenerUnixTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                                   int64_t optionalLocalPort, int64_t flags,
                                                                   TrAnchor* optionalAnchor);
int in___TcpChannelListenerUnixTryCreateRtpRtcp(Ref<InTcpChannelListenerPeer>* rtp, Ref<InTcpChannelListenerPeer>* rtcp,
                                                InStack* stack, InQosStack* optionalQosStack, int64_t flags,
                                                TrAnchor* optionalAnchor);
}
