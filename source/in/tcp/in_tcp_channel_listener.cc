/*
 * Turns a back end that yields incoming connections into a listener with stacks, a filter and a
 * trace of its own. Creation opens a socket or adopts a given peer, passes it through tryWrap()
 * and then reads back the address and the flags; a step that fails drops the half-built object and
 * gives null. Listening takes waiting connections from the peer and makes proposals of them until
 * the filter admits one. Error, mapping and wake-ups are state of the peer, so those calls are
 * passed straight on.
 */
#include "in/tcp/in_tcp_channel_listener.h"
#include "in/channel/in_channel_parts.h"
#include "in/socket/in_tcp_channel_listener_unix.h"
#include "pb/object/pb_record.h"
#include "unix/unix_file.h"

// No field changes after creation.
struct InTcpChannelListener : pb::Object<InTcpChannelListener, in___sort_IN_TCP_CHANNEL_LISTENER>, in::ChannelParts {
    // Set in every listener that creation returns, so the functions below use it without a test.
    Ref<InTcpChannelListenerPeer> peer;
    Ref<InTcpAddress> localAddress;
    // What the peer reports, not what the caller asked for: tryOpenSocket() only hands the wanted
    // flags on.
    int64_t flags = IN_TCP_FLAGS_NONE;

    using ChannelParts::ChannelParts;
    ~InTcpChannelListener();

    bool tryOpenSocket(int64_t optionalLocalPort, int64_t wantedFlags);
};

PB_DEFINE_TYPE(InTcpChannelListener, inTcpChannelListener, in, IN_TCP_CHANNEL_LISTENER);

// Also runs for an object that creation gave up on. After a failed tryOpenSocket() there is no
// peer, hence nothing to report. Otherwise the peer can still be asked, because fields are
// released only after this body.
InTcpChannelListener::~InTcpChannelListener() {
    if (!peer) return;
    // Read once, so that the notable mark and the traced value agree even if the error passes in
    // between.
    int hasFailed = inTcpChannelListenerPeerError(peer);
    if (hasFailed) trStreamSetNotable(trace);
    tr::line(trace, "[in___TcpChannelListenerFreeFunc()] error: %b, mapped: %b", hasFailed,
             inTcpChannelListenerPeerMapped(peer));
}

// On failure the peer stays null, which the destructor relies on.
bool InTcpChannelListener::tryOpenSocket(int64_t optionalLocalPort, int64_t wantedFlags) {
    tr::line(trace, "[in___TcpChannelListenerTryCreate()] optionalLocalPort: %i", optionalLocalPort);
    peer = in___TcpChannelListenerUnixTryCreate(stack, qosStack, optionalLocalPort, wantedFlags,
                                                tr::anchor(trace, TR_ANCHOR_IS));
    if (!peer) tr::fail(trace, "[in___TcpChannelListenerTryCreate()] in___TcpChannelListenerUnixTryCreate(): null");
    return peer != nullptr;
}

New<InTcpChannelListener> inTcpChannelListenerTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                        InMapStack* optionalMapStack, InFilter* optionalFilter,
                                                        int64_t optionalLocalPort, int64_t flags,
                                                        TrAnchor* optionalAnchor) {
    // The null peer selects the branch that opens a socket.
    return in___TcpChannelListenerTryCreate(stack, optionalQosStack, optionalMapStack, optionalFilter,
                                            optionalLocalPort, flags, nullptr, optionalAnchor);
}

New<InTcpChannelListener> in___TcpChannelListenerTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                           InMapStack* optionalMapStack, InFilter* optionalFilter,
                                                           int64_t optionalLocalPort, int64_t flags,
                                                           InTcpChannelListenerPeer* optionalPeer,
                                                           TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( optionalLocalPort == IN_TCP_PORT_INVALID || IN_TCP_PORT_OK( optionalLocalPort ) );
    // With a peer given, neither port nor flags is read below. These two checks keep such a wish
    // from being lost silently.
    PB_CHECK( !optionalPeer || optionalLocalPort == IN_TCP_PORT_INVALID );
    PB_CHECK( !optionalPeer || flags == IN_TCP_FLAGS_NONE );
    // Made before there is a socket, so that its trace can record why opening one failed. Each
    // null return below releases this reference and with it the object.
    Ref lsn = pb::make<InTcpChannelListener>("IN_TCP_CHANNEL_LISTENER", stack, optionalQosStack, optionalMapStack,
                                             optionalFilter, optionalAnchor);

    if (optionalPeer) {
        lsn->peer = optionalPeer;
        // A given peer was made before this listener, so its trace is joined afterwards. One from
        // tryOpenSocket() gets its anchor when it is created.
        inTcpChannelListenerPeerTraceCompleteAnchor(optionalPeer, tr::anchor(lsn->trace, TR_ANCHOR_IS));
    } else if (!lsn->tryOpenSocket(optionalLocalPort, flags)) {
        return nullptr;
    }
    // Has to come before the configuration is read, so that address and flags are those of the
    // peer the listener ends up with.
    if (!lsn->tryWrap(lsn->peer, "in___TcpChannelListenerTryCreate")) return nullptr;

    inTcpChannelListenerPeerConfiguration(lsn->peer, nullptr, &lsn->localAddress, &lsn->flags);
    tr::set(lsn->trace, "inLocalTcpAddress", lsn->localAddress);
    tr::set(lsn->trace, "inTcpFlags", inTcpFlagsToString(lsn->flags));
    return lsn;
}

// Gives both listeners or neither. The two sockets are opened as a pair first, then each is
// wrapped on its own.
int inTcpChannelListenerTryCreateRtpRtcp(Ref<InTcpChannelListener>* rtp, Ref<InTcpChannelListener>* rtcp,
                                         InStack* stack, InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                         InFilter* optionalFilter, int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( rtp );
    PB_CHECK( rtcp );
    *rtp = nullptr;
    *rtcp = nullptr;
    // A stream of its own, because opening the pair can fail before either listener exists to
    // record it.
    Ref<TrStream> trace = tr::stream("inTcpChannelListenerTryCreateRtpRtcp()", optionalAnchor);

    Ref<InTcpChannelListenerPeer> rtpPeer;
    Ref<InTcpChannelListenerPeer> rtcpPeer;
    if (!in___TcpChannelListenerUnixTryCreateRtpRtcp(&rtpPeer, &rtcpPeer, stack, optionalQosStack, flags,
                                                     tr::anchor(trace, TR_ANCHOR_IS))) {
        tr::fail(trace,
                 "[inTcpChannelListenerTryCreateRtpRtcp()] in___TcpChannelListenerUnixTryCreateRtpRtcp(): false");
        return false;
    }

    auto create = [&](InTcpChannelListenerPeer* peer, const char* annotation) {
        Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_CREATES, annotation);
        // Each peer brings its port and flags along. If the pair got 5004 and 5005, both calls
        // still pass IN_TCP_PORT_INVALID and no flags, as the checks for a given peer demand.
        return in___TcpChannelListenerTryCreate(stack, optionalQosStack, optionalMapStack, optionalFilter,
                                                IN_TCP_PORT_INVALID, IN_TCP_FLAGS_NONE, peer, anchor);
    };
    *rtp = create(rtpPeer, "inTcpChannelListenerRtp");
    // If the first listener failed, *rtcp still holds the null from the start, so the one test
    // below covers both failures.
    if (*rtp) *rtcp = create(rtcpPeer, "inTcpChannelListenerRtcp");
    if (*rtcp) return true;

    // When only the second failed, *rtp holds a working listener by now. Clearing it lets that go,
    // so the caller never sees half a pair.
    tr::fail(trace, "[inTcpChannelListenerTryCreateRtpRtcp()] in___TcpChannelListenerTryCreate(): false");
    *rtp = nullptr;
    return false;
}

void inTcpChannelListenerTraceCompleteAnchor(InTcpChannelListener* lsn, TrAnchor* anchor) {
    PB_CHECK( lsn );
    trAnchorComplete(anchor, lsn->trace);
}

PB_GET(inTcpChannelListener, lsn, Stack, stack);
PB_GET(inTcpChannelListener, lsn, QosStack, qosStack);
PB_HAS(inTcpChannelListener, lsn, QosStack, qosStack);
PB_GET(inTcpChannelListener, lsn, MapStack, mapStack);
PB_HAS(inTcpChannelListener, lsn, MapStack, mapStack);
PB_GET(inTcpChannelListener, lsn, Filter, filter);
PB_HAS(inTcpChannelListener, lsn, Filter, filter);
PB_GET(inTcpChannelListener, lsn, Peer, peer);
PB_GET(inTcpChannelListener, lsn, Flags, flags);
PB_GET(inTcpChannelListener, lsn, LocalAddress, localAddress);

// A rejected connection loses its last reference here when its turn ends. After 64 of them the
// result is null although a 65th may be waiting, so null doesn't prove that the queue is empty.
New<InTcpChannelProposal> inTcpChannelListenerListen(InTcpChannelListener* lsn) {
    PB_CHECK( lsn );
    for (int rejected = 0; rejected < UNIX_FILE_MAX_DROPPED_IN_ROW; ++rejected) {
        // Asked on every turn, since an error can arise while earlier connections are being
        // rejected. Nothing is taken from the peer then.
        if (inTcpChannelListenerPeerError(lsn->peer)) return nullptr;
        Ref<InTcpChannelProposalPeer> waiting = inTcpChannelListenerPeerListen(lsn->peer);
        if (!waiting) return nullptr;

        // Null here means that the filter refused the address, so the loop goes on to the next
        // connection.
        Ref prop = in___TcpChannelProposalTryCreateWithPeer(lsn->stack, lsn->qosStack, lsn->mapStack, lsn->filter,
                                                            waiting, tr::anchor(lsn->trace, TR_ANCHOR_CREATES));
        if (prop) return prop;
    }
    return nullptr;
}

// The rest is the peer's to answer.
static InTcpChannelListenerPeer* peerOf(InTcpChannelListener* lsn) {
    // The result is borrowed: it lives as long as the caller holds the listener.
    PB_CHECK( lsn );
    return lsn->peer;
}

int inTcpChannelListenerError(InTcpChannelListener* lsn) { return inTcpChannelListenerPeerError(peerOf(lsn)); }

void inTcpChannelListenerErrorAddSignalable(InTcpChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerPeerErrorAddSignalable(peerOf(lsn), signalable);
}

// Reaches the peer that Add registered with, because a listener never changes its peer.
void inTcpChannelListenerErrorDelSignalable(InTcpChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerPeerErrorDelSignalable(peerOf(lsn), signalable);
}

int inTcpChannelListenerMapped(InTcpChannelListener* lsn) { return inTcpChannelListenerPeerMapped(peerOf(lsn)); }

void inTcpChannelListenerMappedAddSignalable(InTcpChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerPeerMappedAddSignalable(peerOf(lsn), signalable);
}

void inTcpChannelListenerMappedDelSignalable(InTcpChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerPeerMappedDelSignalable(peerOf(lsn), signalable);
}

New<InTcpAddress> inTcpChannelListenerMappedLocalAddress(InTcpChannelListener* lsn) {
    return inTcpChannelListenerPeerMappedLocalAddress(peerOf(lsn));
}

// Serves one wake-up, so add again after each. A user who got null after 64 rejections and adds
// now is woken at once if more are waiting, and can go on.
void inTcpChannelListenerListenAddAlertable(InTcpChannelListener* lsn, PbAlertable* alertable) {
    inTcpChannelListenerPeerListenAddAlertable(peerOf(lsn), alertable);
}

void inTcpChannelListenerListenDelAlertable(InTcpChannelListener* lsn, PbAlertable* alertable) {
    inTcpChannelListenerPeerListenDelAlertable(peerOf(lsn), alertable);
}
