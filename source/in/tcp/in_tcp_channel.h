// One TCP connection, outgoing or accepted (see in_tcp_channel_proposal.h). Releasing the last reference closes it.
//
// Any thread may call, and no call blocks. Nothing that the other side does ends the process: it ends the channel. A
// null argument that is not called optional, a negative count and a range outside its buffer do end the process.
#pragma once
#include "in/endpoint/in_tcp_flags.h"
#include "in/peer/in_tcp_channel_peer.h"

struct InFilter;
struct InMapStack;
struct InQosStack;

extern "C" {
PB_TYPE(InTcpChannel, inTcpChannel, in, IN_TCP_CHANNEL);

// Begins to connect from the stack's address. With IN_TCP_PORT_INVALID the local port comes from the stack's port
// range, or from the system. The result is null, and the trace tells why, when the remote address is on the stack's
// blacklist or the filter rejects it, when the stack is down, the map stack has no back end, or the socket fails at
// once. A channel that was mapped and failed before it was active blacklists its remote address when it is freed.
New<InTcpChannel> inTcpChannelTryCreate(InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                        InFilter* optionalFilter, int64_t optionalLocalPort,
                                        InTcpAddress* remoteAddress, int64_t flags, TrAnchor* optionalAnchor);

// A channel over a connection that exists. It asks neither blacklist nor filter. Null when it can't be mapped.
New<InTcpChannel> in___TcpChannelTryCreateWithPeer(InStack* stack, InQosStack* optionalQosStack,
                                                   InMapStack* optionalMapStack, InFilter* optionalFilter,
                                                   InTcpChannelPeer* peer, TrAnchor* optionalAnchor);

// These never change. An optional part that was not given is null.
void inTcpChannelTraceCompleteAnchor(InTcpChannel* chan, TrAnchor* anchor);
New<InStack> inTcpChannelStack(InTcpChannel* chan);
New<InQosStack> inTcpChannelQosStack(InTcpChannel* chan);
int inTcpChannelHasQosStack(InTcpChannel* chan);
New<InMapStack> inTcpChannelMapStack(InTcpChannel* chan);
int inTcpChannelHasMapStack(InTcpChannel* chan);
New<InFilter> inTcpChannelFilter(InTcpChannel* chan);
int inTcpChannelHasFilter(InTcpChannel* chan);
New<InTcpChannelPeer> inTcpChannelPeer(InTcpChannel* chan);
New<InTcpAddress> inTcpChannelLocalAddress(InTcpChannel* chan);
New<InTcpAddress> inTcpChannelRemoteAddress(InTcpChannel* chan);
int64_t inTcpChannelFlags(InTcpChannel* chan);

// Each of the four states stays true once it is. A signalable is signalled once, at once if the state is true already.
//
// Active: the connection has been established. An accepted one is active from the start.
int inTcpChannelActive(InTcpChannel* chan);
void inTcpChannelActiveAddSignalable(InTcpChannel* chan, PbSignalable* signalable);
void inTcpChannelActiveDelSignalable(InTcpChannel* chan, PbSignalable* signalable);

// End: the connection is over. Once it is active, only sending, receiving and terminating find that out, so its user
// keeps receiving. When sending has failed, what had arrived before can still be received. Behind a map stack, end and
// error follow a moment later. An outgoing connection fails when what was sent waits for the other side for 32 s, or
// for three intervals of its keep-alive if they are longer.
int inTcpChannelEnd(InTcpChannel* chan);
void inTcpChannelEndAddSignalable(InTcpChannel* chan, PbSignalable* signalable);
void inTcpChannelEndDelSignalable(InTcpChannel* chan, PbSignalable* signalable);

// Error: the end is not an orderly close by the other side. It is set before the end is.
int inTcpChannelError(InTcpChannel* chan);
void inTcpChannelErrorAddSignalable(InTcpChannel* chan, PbSignalable* signalable);
void inTcpChannelErrorDelSignalable(InTcpChannel* chan, PbSignalable* signalable);

// Mapped: the address is known by which the outside reaches the local end; until then that is null. Without a map stack
// it is the local address, from the start. A mapping that fails is an error. Bytes pass whether mapped or not.
int inTcpChannelMapped(InTcpChannel* chan);
void inTcpChannelMappedAddSignalable(InTcpChannel* chan, PbSignalable* signalable);
void inTcpChannelMappedDelSignalable(InTcpChannel* chan, PbSignalable* signalable);
New<InTcpAddress> inTcpChannelMappedLocalAddress(InTcpChannel* chan);

// These return how many bytes were taken, which may be fewer than were offered: 0 when there is no room now, or after
// the end. The two that take plain bytes make no object, unless a trace wants every byte.
int64_t inTcpChannelSend(InTcpChannel* chan, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
int64_t inTcpChannelSendBytes(InTcpChannel* chan, const uint8_t* bytes, int64_t byteCount);
int64_t in___TcpChannelSendBytes(InTcpChannel* chan, const uint8_t* bytes, int64_t byteCount, int suppressPayloadTrace);

// These return how many bytes were received: 0 when none are waiting. The first appends to the buffer, 1 MiB at most,
// for which -1 stands. The second makes no object, unless a trace wants every byte.
int64_t inTcpChannelReceive(InTcpChannel* chan, Ref<PbBuffer>* buf, int64_t optionalMaxByteCount);
int64_t inTcpChannelReceiveBytes(InTcpChannel* chan, uint8_t* bytes, int64_t maxByteCount);

// Add asks for one wake-up when it is worth sending or receiving again, at once if it is so now. The wake-up may be in
// vain. When no more can be sent or received, Add does nothing: register for the end as well.
void inTcpChannelSendAddAlertable(InTcpChannel* chan, PbAlertable* alertable);
void inTcpChannelSendDelAlertable(InTcpChannel* chan, PbAlertable* alertable);
void inTcpChannelReceiveAddAlertable(InTcpChannel* chan, PbAlertable* alertable);
void inTcpChannelReceiveDelAlertable(InTcpChannel* chan, PbAlertable* alertable);

// Closes the sending direction. Receiving goes on until the other side closes, too.
void inTcpChannelTerminate(InTcpChannel* chan);

// While the other side is watched, the system asks it every few seconds whether it is still there, whatever the stack's
// options say. A connection that came in then ends when there is no answer, or no room for what is to be sent, for 5
// minutes: our own network may be down. An outgoing one ends after 32 s, or three keep-alive intervals if longer.
//
// Returns for how many milliseconds nothing has been heard of the other side, if that is 5 s at least and it was
// watched for as long; else 0. Call this from time to time: a lost peer is watched on until it answers. It may come
// back, and the connection goes on; when data was under way, it may take as long again until that shows. One that is
// there but does not read is not lost, nor is a peer that is no socket.
int64_t in___TcpChannelWatchPeer(InTcpChannel* chan, int isWatched);
}
