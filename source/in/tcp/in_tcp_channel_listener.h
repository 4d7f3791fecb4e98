// Listens for TCP connections on the address of a stack, until its last reference is released. Any thread may call, and
// no call blocks. A null argument ends the process, unless it is optional.
#pragma once
#include "in/peer/in_tcp_channel_listener_peer.h"
#include "in/tcp/in_tcp_channel_proposal.h"

extern "C" {
PB_TYPE(InTcpChannelListener, inTcpChannelListener, in, IN_TCP_CHANNEL_LISTENER);

// With IN_TCP_PORT_INVALID the port comes from the stack's port range, or from the system. The QoS stack and the flags
// are for the connections. The result is null, and the trace tells why, when the stack is down, no port is free or the
// map stack has no back end.
New<InTcpChannelListener> inTcpChannelListenerTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                        InMapStack* optionalMapStack, InFilter* optionalFilter,
                                                        int64_t optionalLocalPort, int64_t flags,
                                                        TrAnchor* optionalAnchor);

// The same, over a back end if one is given. That has its port and flags already: giving others ends the process.
New<InTcpChannelListener> in___TcpChannelListenerTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                           InMapStack* optionalMapStack, InFilter* optionalFilter,
                                                           int64_t optionalLocalPort, int64_t flags,
                                                           InTcpChannelListenerPeer* optionalPeer,
                                                           TrAnchor* optionalAnchor);

// Two listeners, for RTP on an even port and for RTCP on the next. What the two variables held is released first, and
// both are null when the result is false.
int inTcpChannelListenerTryCreateRtpRtcp(Ref<InTcpChannelListener>* rtp, Ref<InTcpChannelListener>* rtcp,
                                         InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                         InFilter* optionalFilter, int64_t flags, TrAnchor* optionalAnchor);

// These never change. An optional part that was not given is null.
void inTcpChannelListenerTraceCompleteAnchor(InTcpChannelListener* lsn, TrAnchor* anchor);
New<InStack> inTcpChannelListenerStack(InTcpChannelListener* lsn);
New<InQosStack> inTcpChannelListenerQosStack(InTcpChannelListener* lsn);
int inTcpChannelListenerHasQosStack(InTcpChannelListener* lsn);
New<InMapStack> inTcpChannelListenerMapStack(InTcpChannelListener* lsn);
int inTcpChannelListenerHasMapStack(InTcpChannelListener* lsn);
New<InFilter> inTcpChannelListenerFilter(InTcpChannelListener* lsn);
int inTcpChannelListenerHasFilter(InTcpChannelListener* lsn);
New<InTcpChannelListenerPeer> inTcpChannelListenerPeer(InTcpChannelListener* lsn);
New<InTcpAddress> inTcpChannelListenerLocalAddress(InTcpChannelListener* lsn);
int64_t inTcpChannelListenerFlags(InTcpChannelListener* lsn);

// The socket has failed, which may pass. Behind a map stack an error stays, and a mapping that fails is one, too. A
// signalable is signalled once, at once if the error is there.
int inTcpChannelListenerError(InTcpChannelListener* lsn);
void inTcpChannelListenerErrorAddSignalable(InTcpChannelListener* lsn, PbSignalable* signalable);
void inTcpChannelListenerErrorDelSignalable(InTcpChannelListener* lsn, PbSignalable* signalable);

// The address is known by which the outside reaches the listener; until then that is null. Without a map stack it is
// the local address, from the start.
int inTcpChannelListenerMapped(InTcpChannelListener* lsn);
void inTcpChannelListenerMappedAddSignalable(InTcpChannelListener* lsn, PbSignalable* signalable);
void inTcpChannelListenerMappedDelSignalable(InTcpChannelListener* lsn, PbSignalable* signalable);
New<InTcpAddress> inTcpChannelListenerMappedLocalAddress(InTcpChannelListener* lsn);

// The next connection that the filter admits; the others are closed. Null when none is waiting, during an error, and
// after 64 rejected ones in a row, so that a flood can't hold the caller.
New<InTcpChannelProposal> inTcpChannelListenerListen(InTcpChannelListener* lsn);

// Add asks for one wake-up when a connection is waiting, at once if one is. The wake-up may be in vain.
void inTcpChannelListenerListenAddAlertable(InTcpChannelListener* lsn, PbAlertable* alertable);
void inTcpChannelListenerListenDelAlertable(InTcpChannelListener* lsn, PbAlertable* alertable);
}
