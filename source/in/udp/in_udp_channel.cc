/*
 * Joins a peer, which does the actual sending and receiving, with a gate that filters and traces.
 * Creation opens a socket peer or takes a given one, passes it through tryWrap, and then reads the
 * address and flags from it. The sends of packets and buffers all end in inUdpChannelSendBytes,
 * which asks the gate before the peer. Receiving runs the other way: the peer delivers and the
 * gate then decides. The functions for plain addresses use the peer's socket directly if it has
 * one, so they must ask the gate themselves. Error, mapping and wake-ups are left to the peer.
 */
#include "in/udp/in_udp_channel.h"
#include <sys/ioctl.h>
#include "in/socket/in_datagram_io.h"
#include "in/socket/in_udp_channel_unix.h"
#include "in/udp/in_datagram_gate.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

// No field but the gate changes after creation.
struct InUdpChannel : pb::Object<InUdpChannel, in___sort_IN_UDP_CHANNEL>, in::ChannelParts {
    Ref<InUdpChannelPeer> peer;
    Ref<InUdpAddress> localAddress;
    int64_t flags = IN_UDP_FLAGS_NONE;
    // The gate keeps a reference to the ChannelParts base of this same object. The base is built
    // before the fields, so the reference is good from the start, but the channel must stay where
    // it was made.
    in::DatagramGate gate{*this, "inUdpChannelReceiveBytes"};

    InUdpChannel(InStack* stack, InQosStack* qosStack, InMapStack* mapStack, InFilter* filter, TrAnchor* optionalAnchor)
        : ChannelParts("IN_UDP_CHANNEL", stack, qosStack, mapStack, filter, optionalAnchor) {
        trStreamSetPayloadTypeCstr(trace, "PB_BUFFER", -1);
    }

    ~InUdpChannel();

    bool tryOpenSocket(int64_t optionalLocalPort, int64_t wantedFlags);
};

PB_DEFINE_TYPE(InUdpChannel, inUdpChannel, in, IN_UDP_CHANNEL);

InUdpChannel::~InUdpChannel() {
    // There is no peer when the socket could not be opened. The unfinished channel is then
    // released with nothing to report, and asking the peer would fail.
    if (!peer) return;
    int hasFailed = inUdpChannelPeerError(peer);
    if (hasFailed) trStreamSetNotable(trace);
    tr::line(trace, "[in___UdpChannelFreeFunc()] error: %b, mapped: %b", hasFailed, inUdpChannelPeerMapped(peer));
}

bool InUdpChannel::tryOpenSocket(int64_t optionalLocalPort, int64_t wantedFlags) {
    tr::line(trace, "[in___UdpChannelTryCreate()] optionalLocalPort: %i", optionalLocalPort);
    // The peer's trace is tied to the channel's by the anchor, so the channel's trace has to exist
    // first.
    peer =
        in___UdpChannelUnixTryCreate(stack, qosStack, optionalLocalPort, wantedFlags, tr::anchor(trace, TR_ANCHOR_IS));
    if (!peer) tr::fail(trace, "[in___UdpChannelTryCreate()] in___UdpChannelUnixTryCreate(): null");
    return peer != nullptr;
}

New<InUdpChannel> inUdpChannelTryCreate(InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                        InFilter* optionalFilter, int64_t optionalLocalPort, int64_t flags,
                                        TrAnchor* optionalAnchor) {
    // No peer is given, so the common function opens a socket with this port and these flags.
    return in___UdpChannelTryCreate(stack, optionalQosStack, optionalMapStack, optionalFilter, optionalLocalPort, flags,
                                    nullptr, optionalAnchor);
}

New<InUdpChannel> in___UdpChannelTryCreate(InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                           InFilter* optionalFilter, int64_t optionalLocalPort, int64_t flags,
                                           InUdpChannelPeer* optionalPeer, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( optionalLocalPort == IN_UDP_PORT_INVALID || IN_UDP_PORT_OK( optionalLocalPort ) );
    PB_CHECK( !optionalPeer || optionalLocalPort == IN_UDP_PORT_INVALID );
    PB_CHECK( !optionalPeer || flags == IN_UDP_FLAGS_NONE );
    // The channel comes before its peer so that failures can go to its trace. Each early return
    // below drops the only reference, which runs the destructor.
    Ref chan = pb::make<InUdpChannel>(stack, optionalQosStack, optionalMapStack, optionalFilter, optionalAnchor);

    if (optionalPeer) {
        chan->peer = optionalPeer;
        // A given peer was made before this channel had a trace, so the two traces are tied
        // together only now. A peer from tryOpenSocket gets its anchor when it is created.
        inUdpChannelPeerTraceCompleteAnchor(optionalPeer, tr::anchor(chan->trace, TR_ANCHOR_IS));
    } else if (!chan->tryOpenSocket(optionalLocalPort, flags)) {
        return nullptr;
    }
    if (!chan->tryWrap(chan->peer, "in___UdpChannelTryCreate")) return nullptr;

    // Read after tryWrap, so that the address and flags are those of the peer that the channel
    // ends up with.
    inUdpChannelPeerConfiguration(chan->peer, nullptr, &chan->localAddress, &chan->flags);
    tr::set(chan->trace, "inLocalUdpAddress", chan->localAddress);
    tr::set(chan->trace, "inUdpFlags", inUdpFlagsToString(chan->flags));
    return chan;
}

int inUdpChannelTryCreateRtpRtcp(Ref<InUdpChannel>* rtp, Ref<InUdpChannel>* rtcp, InStack* stack,
                                 InQosStack* optionalQosStack, InMapStack* optionalMapStack, InFilter* optionalFilter,
                                 int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( rtp );
    PB_CHECK( rtcp );
    *rtp = nullptr;
    *rtcp = nullptr;
    Ref<TrStream> trace = tr::stream("inUdpChannelTryCreateRtpRtcp()", optionalAnchor);

    Ref<InUdpChannelPeer> rtpPeer;
    Ref<InUdpChannelPeer> rtcpPeer;
    // The two sockets are opened together because their ports must be neighbours. The map stack is
    // not passed here: it comes into play when each peer becomes a channel below.
    if (!in___UdpChannelUnixTryCreateRtpRtcp(&rtpPeer, &rtcpPeer, stack, optionalQosStack, flags,
                                             tr::anchor(trace, TR_ANCHOR_IS))) {
        tr::fail(trace, "[inUdpChannelTryCreateRtpRtcp()] in___UdpChannelUnixTryCreateRtpRtcp(): false");
        return false;
    }

    auto create = [&](InUdpChannelPeer* peer, const char* annotation) {
        Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_CREATES, annotation);
        // The peers already carry their ports and the caller's flags. The neutral values are
        // needed to pass the checks on a given peer.
        return in___UdpChannelTryCreate(stack, optionalQosStack, optionalMapStack, optionalFilter, IN_UDP_PORT_INVALID,
                                        IN_UDP_FLAGS_NONE, peer, anchor);
    };
    *rtp = create(rtpPeer, "inUdpChannelRtp");
    // RTCP is tried only after RTP has succeeded. If RTCP then fails, the finished RTP channel is
    // released again below, so the caller never gets half a pair.
    if (*rtp) *rtcp = create(rtcpPeer, "inUdpChannelRtcp");
    if (*rtcp) return true;

    tr::fail(trace, "[inUdpChannelTryCreateRtpRtcp()] in___UdpChannelTryCreate(): false");
    *rtp = nullptr;
    return false;
}

void inUdpChannelTraceCompleteAnchor(InUdpChannel* chan, TrAnchor* anchor) {
    PB_CHECK( chan );
    trAnchorComplete(anchor, chan->trace);
}

// The fields behind these getters are set before the channel is returned and stay as they are, so
// reading them from several threads needs no lock.
PB_GET(inUdpChannel, chan, Stack, stack);
PB_GET(inUdpChannel, chan, QosStack, qosStack);
PB_HAS(inUdpChannel, chan, QosStack, qosStack);
PB_GET(inUdpChannel, chan, MapStack, mapStack);
PB_HAS(inUdpChannel, chan, MapStack, mapStack);
PB_GET(inUdpChannel, chan, Filter, filter);
PB_HAS(inUdpChannel, chan, Filter, filter);
PB_GET(inUdpChannel, chan, Peer, peer);
PB_GET(inUdpChannel, chan, Flags, flags);
PB_GET(inUdpChannel, chan, LocalAddress, localAddress);

void inUdpChannelSendBytes(InUdpChannel* chan, InUdpAddress* remoteAddress, const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( chan );
    PB_CHECK( remoteAddress );
    // Null bytes are fine for an empty datagram, which is sent like any other.
    PB_CHECK( bytes || !byteCount );
    PB_CHECK( byteCount >= 0 );
    if (chan->gate.admitsOutgoing(in___UdpAddressEndpoint(remoteAddress), bytes, byteCount))
        inUdpChannelPeerSendBytes(chan->peer, remoteAddress, bytes, byteCount);
}

void inUdpChannelSend(InUdpChannel* chan, InUdpPacket* packet) {
    PB_CHECK( packet );
    // The payload is held in a variable because the bytes passed below belong to it. The temporary
    // reference to the address lasts until the call returns.
    Ref<PbBuffer> payload = inUdpPacketPayload(packet);
    inUdpChannelSendBytes(chan, Ref(inUdpPacketRemoteAddress(packet)), pbBufferBacking(payload),
                          pbBufferLength(payload));
}

void inUdpChannelSendBuffer(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer) {
    PB_CHECK( buffer );
    // An empty buffer ends the process in the callee, which demands a positive count.
    inUdpChannelSendBufferInner(chan, remoteAddress, buffer, 0, pbBufferLength(buffer));
}

void inUdpChannelSendBufferLeading(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer,
                                   int64_t byteCount) {
    inUdpChannelSendBufferInner(chan, remoteAddress, buffer, 0, byteCount);
}

void inUdpChannelSendBufferTrailing(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer,
                                    int64_t byteCount) {
    PB_CHECK( buffer );
    PB_CHECK( byteCount > 0 );
    // Checked before the subtraction, so the offset can't be negative. The last 20 bytes of a
    // buffer of 100 start at offset 80.
    PB_CHECK( pbBufferLength( buffer ) >= byteCount );
    inUdpChannelSendBufferInner(chan, remoteAddress, buffer, pbBufferLength(buffer) - byteCount, byteCount);
}

void inUdpChannelSendBufferInner(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer, int64_t byteOffset,
                                 int64_t byteCount) {
    PB_CHECK( buffer );
    PB_CHECK( byteOffset >= 0 );
    PB_CHECK( byteCount > 0 );
    // Must precede the next check, whose sum could otherwise overflow and let a bad range through.
    // In a buffer of 100 bytes, offset 80 with count 20 passes, and with count 21 the sum is 101
    // and the process ends.
    PB_CHECK( PB_INT_ADD_OK( byteOffset, byteCount ) );
    PB_CHECK( pbBufferLength( buffer ) >= byteOffset + byteCount );
    inUdpChannelSendBytes(chan, remoteAddress, pbBufferBacking(buffer) + byteOffset, byteCount);
}

void inUdpChannelSendBufferOuter(InUdpChannel* chan, InUdpAddress* remoteAddress, PbBuffer* buffer, int64_t byteOffset,
                                 int64_t byteCount) {
    PB_CHECK( buffer );
    // A datagram is sent from one run of bytes, so what lies before and after the range is first
    // joined in a new buffer. For 100 bytes, offset 10 and count 20, that is bytes 0 to 9 and 30
    // to 99, 80 in all. A range that covers the whole buffer leaves nothing, which ends the
    // process in inUdpChannelSendBuffer.
    Ref<PbBuffer> rest = pbBufferCreate();
    pbBufferAppendOuter(&rest, buffer, byteOffset, byteCount);
    inUdpChannelSendBuffer(chan, remoteAddress, rest);
}

New<InUdpPacket> inUdpChannelReceive(InUdpChannel* chan, int64_t optionalMaxByteCount) {
    PB_CHECK( chan );
    // The gate calls inUdpChannelReceiveBytes with scratch memory of its own and makes the packet
    // from the result, so filter and error are handled there.
    return chan->gate.receivePacket(chan, inUdpChannelReceiveBytes, optionalMaxByteCount);
}

int inUdpChannelReceiveBytes(InUdpChannel* chan, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount,
                             int64_t* bytesReceived) {
    PB_CHECK( chan );
    PB_CHECK( remoteAddress );
    PB_CHECK( bytes || !maxByteCount );
    PB_CHECK( maxByteCount >= 0 );
    PB_CHECK( bytesReceived );
    // Each pass takes one datagram, and a rejected one is overwritten by the next. The error is
    // asked for again each time, so one that arises midway ends the loop. On the way out the
    // address and count are cleared, since they may still describe a rejected datagram; the bytes
    // are not, and mean nothing when the result is false.
    for (int rejected = 0; rejected < UNIX_FILE_MAX_DROPPED_IN_ROW; ++rejected) {
        if (inUdpChannelPeerError(chan->peer)) break;
        if (!inUdpChannelPeerReceiveBytes(chan->peer, remoteAddress, bytes, maxByteCount, bytesReceived)) break;
        if (chan->gate.admitsIncoming(in___UdpAddressEndpoint(*remoteAddress), bytes, *bytesReceived)) return true;
    }
    *remoteAddress = nullptr;
    *bytesReceived = 0;
    return false;
}

// Datagrams with plain addresses. They go straight to the socket if the peer names one, and else the usual way.
static bool admits(InUdpChannel* chan, const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount) {
    // Checked for each datagram as its turn comes. In a block, a bad one ends the process after
    // those before it have already been handled.
    PB_CHECK( IN_UDP_PORT_OK( destination.port ) );
    PB_CHECK( bytes || !byteCount );
    PB_CHECK( byteCount >= 0 );
    return chan->gate.admitsOutgoing(destination, bytes, byteCount);
}

void in___UdpChannelSendDatagram(InUdpChannel* chan, const InEndpoint* destination, const uint8_t* bytes,
                                 int64_t byteCount) {
    PB_CHECK( chan );
    PB_CHECK( destination );
    // The gate has now been asked. The branch without a socket therefore calls the peer and not
    // inUdpChannelSendBytes, which would filter and trace the datagram a second time.
    if (!admits(chan, *destination, bytes, byteCount)) return;
    if (UnixFile* file = in::socketFile(chan->peer)) in::sendDatagram(file, *destination, bytes, byteCount);
    else inUdpChannelPeerSendBytes(chan->peer, Ref(in___UdpAddressCreateFromEndpoint(destination)), bytes, byteCount);
}

void in___UdpChannelSendDatagrams(InUdpChannel* chan, const InUdpDatagram* datagrams, int64_t count) {
    PB_CHECK( chan );
    PB_CHECK( datagrams || !count );
    PB_CHECK( count >= 0 );
    UnixFile* file = in::socketFile(chan->peer);
    // Without a socket there is no block to gather in. The single send asks the gate, so it is not
    // asked here.
    if (!file) {
        for (const auto& [destination, bytes, byteCount] : std::span(datagrams, size_t(count)))
            in___UdpChannelSendDatagram(chan, &destination, bytes, byteCount);
        return;
    }

    // Rejected datagrams are left out of the block and the others keep their order. The flush has
    // to come last, as it sends what is still gathered.
    in::DatagramBlock block(file);
    for (const auto& [destination, bytes, byteCount] : std::span(datagrams, size_t(count)))
        if (admits(chan, destination, bytes, byteCount)) block.add(destination, bytes, byteCount);
    block.flush();
}

int64_t in___UdpChannelUnsentBytes(InUdpChannel* chan) {
    PB_CHECK( chan );
    UnixFile* file = in::socketFile(chan->peer);
    int count = 0;
    // Without a socket, or when the system refuses the question, the result is 0, just as when
    // nothing is held back.
    return file && ioctl(unixFileDescriptor(file), TIOCOUTQ, &count) == 0 ? count : 0;
}

int64_t in___UdpChannelReceiveDatagrams(InUdpChannel* chan, const in::DatagramFunc& func) {
    PB_CHECK( chan );
    UnixFile* file = in::socketFile(chan->peer);
    // This way takes at most one datagram, of up to 65535 bytes. It has passed the gate inside
    // inUdpChannelReceive, so the function gets it directly.
    if (!file || chan->flags & IN_UDP_FLAG_NO_RECEIVE) {
        Ref<InUdpPacket> packet = inUdpChannelReceive(chan, -1);
        if (!packet) return 0;
        // The packet and the temporary references keep address and bytes alive until the function
        // returns. It must copy what it wants to keep.
        func(in___UdpAddressEndpoint(Ref(inUdpPacketRemoteAddress(packet))),
             pb::bytes(Ref(inUdpPacketPayload(packet))));
        return 1;
    }

    // The direct way bypasses inUdpChannelReceiveBytes, which would have asked for the error, so
    // it is asked here.
    if (inUdpChannelPeerError(chan->peer)) return 0;
    // Rejected datagrams are not reported back, so they count as taken. If five are taken and two
    // rejected, the function is called three times and the result is 5. A caller can thus go on
    // until 0 without stopping early at a batch that was rejected entirely.
    return in::receiveDatagrams(file, [&](const InEndpoint& source, std::string_view bytes) {
        auto* first = reinterpret_cast<const uint8_t*>(bytes.data());
        if (chan->gate.admitsIncoming(source, first, std::ssize(bytes))) func(source, bytes);
    });
}

// The rest is the peer's to answer.
static InUdpChannelPeer* peerOf(InUdpChannel* chan) {
    // The one null check for all the functions below. The pointer is borrowed: it stays good as
    // long as the caller holds the channel, because the peer is never exchanged after creation.
    PB_CHECK( chan );
    return chan->peer;
}

// Asked of the peer each time and not stored, so two calls in a row may differ.
int inUdpChannelError(InUdpChannel* chan) { return inUdpChannelPeerError(peerOf(chan)); }

void inUdpChannelErrorAddSignalable(InUdpChannel* chan, PbSignalable* signalable) {
    inUdpChannelPeerErrorAddSignalable(peerOf(chan), signalable);
}

void inUdpChannelErrorDelSignalable(InUdpChannel* chan, PbSignalable* signalable) {
    inUdpChannelPeerErrorDelSignalable(peerOf(chan), signalable);
}

int inUdpChannelMapped(InUdpChannel* chan) { return inUdpChannelPeerMapped(peerOf(chan)); }

void inUdpChannelMappedAddSignalable(InUdpChannel* chan, PbSignalable* signalable) {
    inUdpChannelPeerMappedAddSignalable(peerOf(chan), signalable);
}

void inUdpChannelMappedDelSignalable(InUdpChannel* chan, PbSignalable* signalable) {
    inUdpChannelPeerMappedDelSignalable(peerOf(chan), signalable);
}

// The local address from creation is a separate field and does not change when a mapping is found.
New<InUdpAddress> inUdpChannelMappedLocalAddress(InUdpChannel* chan) {
    return inUdpChannelPeerMappedLocalAddress(peerOf(chan));
}

void inUdpChannelReceiveAddAlertable(InUdpChannel* chan, PbAlertable* alertable) {
    // The peer knows nothing of the channel's filter. It may wake the caller for a datagram that
    // the gate then rejects, so a receive after a wake-up can still come back empty.
    inUdpChannelPeerReceiveAddAlertable(peerOf(chan), alertable);
}

void inUdpChannelReceiveDelAlertable(InUdpChannel* chan, PbAlertable* alertable) {
    inUdpChannelPeerReceiveDelAlertable(peerOf(chan), alertable);
}
