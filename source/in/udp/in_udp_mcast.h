// Receives the datagrams that are sent to one multicast group and port, on the primary interface of a stack. Any thread
// may call, and no call blocks. A null argument ends the process, unless it is optional.
#pragma once
#include "in/endpoint/in_udp_flags.h"
#include "in/endpoint/in_udp_packet.h"
#include "in/peer/in_udp_mcast_peer.h"

struct InFilter;

extern "C" {
PB_TYPE(InUdpMcast, inUdpMcast, in, IN_UDP_MCAST);

// Joins the group. The result is null, and the trace tells why, when the stack is down or the system refuses. An
// address that is no multicast address, and IN_UDP_FLAG_NO_RECEIVE, end the process.
New<InUdpMcast> inUdpMcastTryCreate(InStack* stack, InFilter* optionalFilter, InUdpAddress* address, int64_t flags,
                                    TrAnchor* optionalAnchor);

// These never change.
void inUdpMcastTraceCompleteAnchor(InUdpMcast* mcast, TrAnchor* anchor);
New<InStack> inUdpMcastStack(InUdpMcast* mcast);
New<InFilter> inUdpMcastFilter(InUdpMcast* mcast);  // null when none was given
int inUdpMcastHasFilter(InUdpMcast* mcast);
New<InUdpMcastPeer> inUdpMcastPeer(InUdpMcast* mcast);
New<InNwInterface> inUdpMcastInterface(InUdpMcast* mcast);
New<InUdpAddress> inUdpMcastAddress(InUdpMcast* mcast);
int64_t inUdpMcastFlags(InUdpMcast* mcast);

// The socket has failed, or the interface is down or gone. The error stays, and nothing is received any more: the user
// creates a new receiver. A signalable is signalled once, at once if the error is there.
int inUdpMcastError(InUdpMcast* mcast);
void inUdpMcastErrorAddSignalable(InUdpMcast* mcast, PbSignalable* signalable);
void inUdpMcastErrorDelSignalable(InUdpMcast* mcast, PbSignalable* signalable);

// These work as their namesakes in in_udp_channel.h do.
New<InUdpPacket> inUdpMcastReceive(InUdpMcast* mcast, int64_t optionalMaxByteCount);
int inUdpMcastReceiveBytes(InUdpMcast* mcast, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount,
                           int64_t* bytesReceived);
void inUdpMcastReceiveAddAlertable(InUdpMcast* mcast, PbAlertable* alertable);
void inUdpMcastReceiveDelAlertable(InUdpMcast* mcast, PbAlertable* alertable);
}
