// A UDP socket on the address of a stack, which sends to and receives from anybody whom its filter admits. Releasing
// the last reference closes it.
//
// Several threads may send and receive at the same time without waiting for each other, and no call blocks. A null
// argument that is not called optional, a negative count and a range outside its buffer end the process.
#pragma once
#include <functional>
#include "in/endpoint/in_udp_flags.h"
#include "in/endpoint/in_udp_packet.h"
#include "in/peer/in_udp_channel_peer.h"

struct InFilter;
struct InMapStack;
struct InQosStack;

// One of the datagrams of in___UdpChannelSendDatagrams. The bytes are only lent.
struct InUdpDatagram {
    InEndpoint destination;
    const uint8_t* bytes;
    int64_t byteCount;
};

extern "C" {
PB_TYPE(InUdpChannel, inUdpChannel, in, IN_UDP_CHANNEL);

// With IN_UDP_PORT_INVALID the port comes from the stack's port range, or from the system. The result is null, and the
// trace tells why, when the stack is down, no port is free or the map stack has no back end.
New<InUdpChannel> inUdpChannelTryCreate(InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                        InFilter* optionalFilter, int64_t optionalLocalPort, int64_t flags,
                                        TrAnchor* optionalAnchor);

// The same, over a back end if one is given. That has its port and flags already: giving others ends the process.
New<InUdpChannel> in___UdpChannelTryCreate(InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                           InFilter* optionalFilter, int64_t optionalLocalPort, int64_t flags,
                                           InUdpChannelPeer* optionalPeer, TrAnchor* optionalAnchor);

// Two channels, for RTP on an even port and for RTCP on the next. What the two variables held is released first, and
// both are null when the result is false.
int inUdpChannelTryCreateRtpRtcp(Ref<InUdpChannel>* rtp, Ref<InUdpChannel>* rtcp, InStack* stack,
                                 InQosStack* optionalQosStack, InMapStack* optionalMapStack, InFilter* optionalFilter,
                                 int64_t flags, TrAnchor* optionalAnchor);

// These never change. An optional part that was not given is null.
void inUdpChannelTraceCompleteAnchor(InUdpChannel* chan, TrAnchor* anchor);
New<InStack> inUdpChannelStack(InUdpChannel* chan);
New<InQosStack> inUdpChannelQosStack(InUdpChannel* chan);
int inUdpChannelHasQosStack(InUdpChannel* chan);
New<InMapStack> inUdpChannelMapStack(InUdpChannel* chan);
int inUdpChannelHasMapStack(InUdpChannel* chan);
New<InFilter> inUdpChannelFilter(InUdpChannel* chan);
int inUdpChannelHasFilter(InUdpChannel* chan);
New<InUdpChannelPeer> inUdpChannelPeer(InUdpChannel* chan);
New<InUdpAddress> inUdpChannelLocalAddress(InUdpChannel* chan);
int64_t inUdpChannelFlags(InUdpChannel* chan);

// The socket has failed, which may pass. Behind a map stack an error stays, and a mapping that fails is one, too. A
// channel in error still sends, but receives nothing. A signalable is signalled once, at once if the error is there.
int inUdpChannelError(InUdpChannel* chan);
void inUdpChannelErrorAddSignalable(InUdpChannel* chan, PbSignalable* signalable);
void inUdpChannelErrorDelSignalable(InUdpChannel* chan, PbSignalable* signalable);

// The address is known by which the outside reaches the channel; until then that is null. Without a map stack it is the
// local address, from the start. Datagrams pass whether mapped or not.
int inUdpChannelMapped(InUdpChannel* chan);
void inUdpChannelMappedAddSignalable(InUdpChannel* chan, PbSignalable* signalable);
void inUdpChannelMappedDelSignalable(InUdpChannel* chan, PbSignalable* signalable);
New<InUdpAddress> inUdpChannelMappedLocalAddress(InUdpChannel* chan);

// Each sends one datagram. One that the filter rejects or the system refuses is lost without notice. The first two may
// send an empty one. The others send a buffer, its first bytes, its last, a range, or all but a range, and end the
// process when that is empty.
void inUdpChannelSend(InUdpChannel* chan, InUdpPacket* packet);
void inUdpChannelSendBytes(InUdpChannel* chan, InUdpAddress* remoteAddress, const uint8_t* bytes, int64_t byteCount);
void inUdpChannelSendBuffer(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer);
void inUdpChannelSendBufferLeading(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer,
                                   int64_t byteCount);
void inUdpChannelSendBufferTrailing(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer,
                                    int64_t byteCount);
void inUdpChannelSendBufferInner(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer, int64_t byteOffset,
                                 int64_t byteCount);
void inUdpChannelSendBufferOuter(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer, int64_t byteOffset,
                                 int64_t byteCount);

// Each takes the next datagram, which may be empty. Those that are longer than the maximum, come from port 0 or are
// rejected by the filter are dropped. The result is null or false when none is waiting, during an error, and after 64
// dropped ones in a row, so that a flood can't hold the caller.
//
// The maximum of the first is the largest that was ever given to it for this channel; -1 stands for 65535. The second
// releases what remoteAddress points to.
New<InUdpPacket> inUdpChannelReceive(InUdpChannel* chan, int64_t optionalMaxByteCount);
int inUdpChannelReceiveBytes(InUdpChannel* chan, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount,
                             int64_t* bytesReceived);

// Add asks for one wake-up when a datagram is waiting, at once if one is. The wake-up may be in vain.
void inUdpChannelReceiveAddAlertable(InUdpChannel* chan, PbAlertable* alertable);
void inUdpChannelReceiveDelAlertable(InUdpChannel* chan, PbAlertable* alertable);

// Like inUdpChannelSendBytes and inUdpChannelReceiveBytes, filter and trace included, but with plain addresses: they
// make no object for a datagram. A block of datagrams leaves in order and with few system calls; one that is lost does
// not take the others with it. A destination with port 0 ends the process; a source never has that port.
void in___UdpChannelSendDatagram(InUdpChannel* chan, const InEndpoint* destination, const uint8_t* bytes,
                                 int64_t byteCount);
void in___UdpChannelSendDatagrams(InUdpChannel* chan, const InUdpDatagram* datagrams, int64_t count);

// How many bytes the system holds back, because it still looks for the neighbour that they go to, or because the
// network is slow. They count against the one buffer of all destinations, and what does not fit into that is lost. 0
// when it is not known.
int64_t in___UdpChannelUnsentBytes(InUdpChannel* chan);

// Takes a few datagrams of any length, with one system call, and lends the function those that are admitted. Returns
// how many it took; 0 means that none is waiting.
int64_t in___UdpChannelReceiveDatagrams(
    InUdpChannel* chan, const std::function<void(const InEndpoint& source, std::string_view bytes)>& func);
}
