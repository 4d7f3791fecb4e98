#include "in/tcp/in_tcp_channel.h"
#include <algorithm>
#include "in/channel/in_channel_parts.h"
#include "in/socket/in_scratch.h"
#include "in/socket/in_tcp_channel_unix.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"
#include "tr/tr_system.h"
#include "unix/unix_file.h"

// No field changes after creation.
struct InTcpChannel : pb::Object<InTcpChannel, in___sort_IN_TCP_CHANNEL>, in::ChannelParts {
    Ref<InTcpChannelPeer> peer;
    Ref<InTcpChannelPeer> unwrappedPeer;  // the same without a map stack
    Ref<InTcpAddress> localAddress;
    Ref<InTcpAddress> remoteAddress;
    int64_t flags = IN_TCP_FLAGS_NONE;

    InTcpChannel(InStack* stack, InQosStack* qosStack, InMapStack* mapStack, InFilter* filter, TrAnchor* optionalAnchor)
        : ChannelParts("IN_TCP_CHANNEL", stack, qosStack, mapStack, filter, optionalAnchor) {
        trStreamSetPayloadTypeCstr(trace, "PB_BUFFER", -1);
    }

    ~InTcpChannel();

    bool mayConnectTo(InTcpAddress* address);
    bool tryWrapPeer(const char* function);
    void readConfiguration();
};

PB_DEFINE_TYPE(InTcpChannel, inTcpChannel, in, IN_TCP_CHANNEL);

InTcpChannel::~InTcpChannel() {
    if (!peer) return;
    int hasFailed = inTcpChannelPeerError(peer);
    int isActive = inTcpChannelPeerActive(peer);
    int isMapped = inTcpChannelPeerMapped(peer);
    if (hasFailed) trStreamSetNotable(trace);
    tr::line(trace, "[in___TcpChannelFreeFunc()] end: %b, error: %b, mapped: %b, active: %b", inTcpChannelPeerEnd(peer),
             hasFailed, isMapped, isActive);

    // A mapping that failed is not the other side's fault.
    if (hasFailed && isMapped && !isActive && remoteAddress) in___StackTcpBlacklist(stack, remoteAddress);
}

bool InTcpChannel::mayConnectTo(InTcpAddress* address) {
    if (in___StackTcpIsBlacklisted(stack, address)) {
        tr::fail(trace, "[inTcpChannelTryCreate()] in___StackTcpIsBlacklisted(): true");
        return false;
    }
    if (filter && !inFilterCheckTcpAddress(filter, address)) {
        tr::set(trace, "inFilteredTcpAddress", address);
        tr::fail(trace, "[inTcpChannelTryCreate()] inFilterCheckTcpAddress(): false");
        return false;
    }
    return true;
}

bool InTcpChannel::tryWrapPeer(const char* function) {
    unwrappedPeer = peer;
    return tryWrap(peer, function);
}

void InTcpChannel::readConfiguration() {
    inTcpChannelPeerConfiguration(peer, nullptr, &localAddress, &remoteAddress, &flags);
    tr::set(trace, "inLocalTcpAddress", localAddress);
    tr::set(trace, "inRemoteTcpAddress", remoteAddress);
    tr___StreamSetPropertyCstrWord(trace, "inTcpFlags", -1, Ref(inTcpFlagsToString(flags)));
}

New<InTcpChannel> inTcpChannelTryCreate(InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                        InFilter* optionalFilter, int64_t optionalLocalPort,
                                        InTcpAddress* remoteAddress, int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( optionalLocalPort == IN_TCP_PORT_INVALID || IN_TCP_PORT_OK( optionalLocalPort ) );
    PB_CHECK( remoteAddress );
    Ref chan = pb::make<InTcpChannel>(stack, optionalQosStack, optionalMapStack, optionalFilter, optionalAnchor);
    tr::line(chan->trace, "[inTcpChannelTryCreate()] optionalLocalPort: %i", optionalLocalPort);
    if (!chan->mayConnectTo(remoteAddress)) return nullptr;

    chan->peer =
        in___TcpChannelUnixTryCreate(stack, optionalQosStack, optionalLocalPort, remoteAddress,
                                     UNIX_FILE_DESCRIPTOR_INVALID, flags, tr::anchor(chan->trace, TR_ANCHOR_IS));
    if (!chan->peer) {
        tr::fail(chan->trace, "[inTcpChannelTryCreate()] in___TcpChannelUnixTryCreate(): null");
        return nullptr;
    }
    if (!chan->tryWrapPeer("inTcpChannelTryCreate")) return nullptr;
    chan->readConfiguration();
    return chan;
}

New<InTcpChannel> in___TcpChannelTryCreateWithPeer(InStack* stack, InQosStack* optionalQosStack,
                                                   InMapStack* optionalMapStack, InFilter* optionalFilter,
                                                   InTcpChannelPeer* peer, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( peer );
    Ref chan = pb::make<InTcpChannel>(stack, optionalQosStack, optionalMapStack, optionalFilter, optionalAnchor);
    chan->peer = peer;
    inTcpChannelPeerTraceCompleteAnchor(peer, tr::anchor(chan->trace, TR_ANCHOR_IS));
    if (!chan->tryWrapPeer("in___TcpChannelTryCreateWithPeer")) return nullptr;
    chan->readConfiguration();
    return chan;
}

void inTcpChannelTraceCompleteAnchor(InTcpChannel* chan, TrAnchor* anchor) {
    PB_CHECK( chan );
    trAnchorComplete(anchor, chan->trace);
}

PB_GET(inTcpChannel, chan, Stack, stack);
PB_GET(inTcpChannel, chan, QosStack, qosStack);
PB_HAS(inTcpChannel, chan, QosStack, qosStack);
PB_GET(inTcpChannel, chan, MapStack, mapStack);
PB_HAS(inTcpChannel, chan, MapStack, mapStack);
PB_GET(inTcpChannel, chan, Filter, filter);
PB_HAS(inTcpChannel, chan, Filter, filter);
PB_GET(inTcpChannel, chan, Peer, peer);
PB_GET(inTcpChannel, chan, Flags, flags);
PB_GET(inTcpChannel, chan, LocalAddress, localAddress);
PB_GET(inTcpChannel, chan, RemoteAddress, remoteAddress);

int64_t inTcpChannelSend(InTcpChannel* chan, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    PB_CHECK( buf );
    PB_CHECK( byteOffset >= 0 );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( PB_INT_ADD_OK( byteOffset, byteCount ) );
    PB_CHECK( byteOffset + byteCount <= pbBufferLength( buf ) );
    return in___TcpChannelSendBytes(chan, pbBufferBacking(buf) + byteOffset, byteCount, PB_FALSE);
}

int64_t inTcpChannelSendBytes(InTcpChannel* chan, const uint8_t* bytes, int64_t byteCount) {
    return in___TcpChannelSendBytes(chan, bytes, byteCount, PB_FALSE);
}

int64_t in___TcpChannelSendBytes(InTcpChannel* chan, const uint8_t* bytes, int64_t byteCount,
                                 int suppressPayloadTrace) {
    PB_CHECK( chan );
    PB_CHECK( bytes || !byteCount );
    PB_CHECK( byteCount >= 0 );
    int64_t sent = inTcpChannelPeerSendBytes(chan->peer, bytes, byteCount);
    if (trSystemAcceptsHighVolumeMessages()) {
        bool isSecret = suppressPayloadTrace || chan->flags & IN_TCP_FLAG_SUPPRESS_TRACE;
        in::traceBytes(chan->trace, isSecret ? nullptr : bytes, byteCount, "[inTcpChannelSendBytes()] bytesSent: %i/%i",
                       sent, byteCount);
    }
    return sent;
}

int64_t inTcpChannelReceive(InTcpChannel* chan, Ref<PbBuffer>* buf, int64_t optionalMaxByteCount) {
    PB_CHECK( buf );
    PB_CHECK( *buf );
    PB_CHECK( optionalMaxByteCount >= -1 );
    int64_t wanted = optionalMaxByteCount == -1 ? pbBufferSpace(*buf) : optionalMaxByteCount;

    in::Scratch scratch;
    int64_t received = inTcpChannelReceiveBytes(chan, scratch.bytes(), std::min(wanted, in::Scratch::size));
    if (received > 0) pbBufferAppendBytes(buf, scratch.bytes(), received);
    return received;
}

int64_t inTcpChannelReceiveBytes(InTcpChannel* chan, uint8_t* bytes, int64_t maxByteCount) {
    PB_CHECK( chan );
    PB_CHECK( bytes || !maxByteCount );
    PB_CHECK( maxByteCount >= 0 );
    int64_t received = inTcpChannelPeerReceiveBytes(chan->peer, bytes, maxByteCount);
    if (received > 0 && trSystemAcceptsHighVolumeMessages()) {
        bool isSecret = chan->flags & IN_TCP_FLAG_SUPPRESS_TRACE;
        in::traceBytes(chan->trace, isSecret ? nullptr : bytes, received,
                       "[inTcpChannelReceiveBytes()] bytesReceived: %i/%i", received, maxByteCount);
    }
    return received;
}

void inTcpChannelTerminate(InTcpChannel* chan) {
    PB_CHECK( chan );
    tr::line(chan->trace, "[inTcpChannelTerminate()]");
    inTcpChannelPeerTerminate(chan->peer);
}

int64_t in___TcpChannelWatchPeer(InTcpChannel* chan, int isWatched) {
    PB_CHECK( chan );
    return in___TcpChannelUnixWatchPeer(chan->unwrappedPeer, isWatched);
}

// The rest is the peer's to answer.
static InTcpChannelPeer* peerOf(InTcpChannel* chan) {
    PB_CHECK( chan );
    return chan->peer;
}

int inTcpChannelActive(InTcpChannel* chan) { return inTcpChannelPeerActive(peerOf(chan)); }

void inTcpChannelActiveAddSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerActiveAddSignalable(peerOf(chan), signalable);
}

void inTcpChannelActiveDelSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerActiveDelSignalable(peerOf(chan), signalable);
}

int inTcpChannelEnd(InTcpChannel* chan) { return inTcpChannelPeerEnd(peerOf(chan)); }

void inTcpChannelEndAddSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerEndAddSignalable(peerOf(chan), signalable);
}

void inTcpChannelEndDelSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerEndDelSignalable(peerOf(chan), signalable);
}

int inTcpChannelError(InTcpChannel* chan) { return inTcpChannelPeerError(peerOf(chan)); }

void inTcpChannelErrorAddSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerErrorAddSignalable(peerOf(chan), signalable);
}

void inTcpChannelErrorDelSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerErrorDelSignalable(peerOf(chan), signalable);
}

int inTcpChannelMapped(InTcpChannel* chan) { return inTcpChannelPeerMapped(peerOf(chan)); }

void inTcpChannelMappedAddSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerMappedAddSignalable(peerOf(chan), signalable);
}

void inTcpChannelMappedDelSignalable(InTcpChannel* chan, PbSignalable* signalable) {
    inTcpChannelPeerMappedDelSignalable(peerOf(chan), signalable);
}

New<InTcpAddress> inTcpChannelMappedLocalAddress(InTcpChannel* chan) {
    return inTcpChannelPeerMappedLocalAddress(peerOf(chan));
}

void inTcpChannelSendAddAlertable(InTcpChannel* chan, PbAlertable* alertable) {
    inTcpChannelPeerSendAddAlertable(peerOf(chan), alertable);
}

void inTcpChannelSendDelAlertable(InTcpChannel* chan, PbAlertable* alertable) {
    inTcpChannelPeerSendDelAlertable(peerOf(chan), alertable);
}

void inTcpChannelReceiveAddAlertable(InTcpChannel* chan, PbAlertable* alertable) {
    inTcpChannelPeerReceiveAddAlertable(peerOf(chan), alertable);
}

void inTcpChannelReceiveDelAlertable(InTcpChannel* chan, PbAlertable* alertable) {
    inTcpChannelPeerReceiveDelAlertable(peerOf(chan), alertable);
}
