/*
 * Joins a multicast peer, which owns the membership and the socket, with a gate that filters and
 * traces what arrives. Creation makes the object, then its peer, and then reads interface, address
 * and flags back from the peer. A receive asks the peer for a datagram and the gate whether to
 * keep it, and repeats this for a limited number of rejected ones. Nothing is sent here, so only
 * the incoming side of the gate is used.
 */
#include "in/udp/in_udp_mcast.h"
#include "in/socket/in_udp_mcast_unix.h"
#include "in/udp/in_datagram_gate.h"
#include "pb/object/pb_record.h"
#include "unix/unix_file.h"

// No field but the gate changes after creation.
struct InUdpMcast : pb::Object<InUdpMcast, in___sort_IN_UDP_MCAST>, in::ChannelParts {
    Ref<InUdpMcastPeer> peer;
    Ref<InNwInterface> interface;
    Ref<InUdpAddress> address;
    int64_t flags = IN_UDP_FLAGS_NONE;
    // The gate refers to the ChannelParts base of this object, which is built before it. The
    // receiver must therefore not be moved.
    in::DatagramGate gate{*this, "inUdpMcastReceiveBytes"};

    // The two nulls stand for the QoS stack and the map stack, which a receiver does not have.
    InUdpMcast(InStack* stack, InFilter* filter, TrAnchor* optionalAnchor)
        : ChannelParts("IN_UDP_MCAST", stack, nullptr, nullptr, filter, optionalAnchor) {
        trStreamSetPayloadTypeCstr(trace, "PB_BUFFER", -1);
    }

    ~InUdpMcast() {
        // Without a peer the creation has failed and was traced there, so there is nothing to add.
        if (!peer) return;
        int hasFailed = inUdpMcastPeerError(peer);
        if (hasFailed) trStreamSetNotable(trace);
        tr::line(trace, "[in___UdpMcastFreeFunc()] error: %b", hasFailed);
    }
};

PB_DEFINE_TYPE(InUdpMcast, inUdpMcast, in, IN_UDP_MCAST);

New<InUdpMcast> inUdpMcastTryCreate(InStack* stack, InFilter* optionalFilter, InUdpAddress* address, int64_t flags,
                                    TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    // Made before the peer, whose anchor and failure message both need this trace. If the peer is
    // null, returning drops the only reference.
    Ref<InUdpMcast> mcast = pb::make<InUdpMcast>(stack, optionalFilter, optionalAnchor);
    mcast->peer = in___UdpMcastUnixTryCreate(stack, address, flags, tr::anchor(mcast->trace, TR_ANCHOR_IS));
    if (!mcast->peer) {
        tr::fail(mcast->trace, "[inUdpMcastTryCreate()] in___UdpMcastUnixTryCreate(): null");
        return nullptr;
    }

    // The fields are filled from the peer before anybody else sees the receiver, so the getters
    // can read them later without a lock.
    inUdpMcastPeerConfiguration(mcast->peer, nullptr, &mcast->interface, &mcast->address, &mcast->flags);
    tr::set(mcast->trace, "inMcastUdpAddress", mcast->address);
    tr::set(mcast->trace, "inUdpFlags", inUdpFlagsToString(mcast->flags));
    return mcast;
}

void inUdpMcastTraceCompleteAnchor(InUdpMcast* mcast, TrAnchor* anchor) {
    PB_CHECK( mcast );
    trAnchorComplete(anchor, mcast->trace);
}

PB_GET(inUdpMcast, mcast, Stack, stack);
PB_GET(inUdpMcast, mcast, Filter, filter);
PB_HAS(inUdpMcast, mcast, Filter, filter);
PB_GET(inUdpMcast, mcast, Peer, peer);
PB_GET(inUdpMcast, mcast, Flags, flags);
PB_GET(inUdpMcast, mcast, Interface, interface);
PB_GET(inUdpMcast, mcast, Address, address);

New<InUdpPacket> inUdpMcastReceive(InUdpMcast* mcast, int64_t optionalMaxByteCount) {
    PB_CHECK( mcast );
    // The gate supplies the memory and calls the function below, so both ways of receiving share
    // one filter and one limit.
    return mcast->gate.receivePacket(mcast, inUdpMcastReceiveBytes, optionalMaxByteCount);
}

int inUdpMcastReceiveBytes(InUdpMcast* mcast, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount,
                           int64_t* bytesReceived) {
    PB_CHECK( mcast );
    PB_CHECK( remoteAddress );
    PB_CHECK( bytes || !maxByteCount );
    PB_CHECK( maxByteCount >= 0 );
    PB_CHECK( bytesReceived );
    // If the first two datagrams are rejected and the third is admitted, the third pass returns
    // true with that one. After the limit, an error or an empty socket, address and count are
    // cleared, as they may still belong to a rejected datagram.
    for (int rejected = 0; rejected < UNIX_FILE_MAX_DROPPED_IN_ROW; ++rejected) {
        if (inUdpMcastPeerError(mcast->peer)) break;
        if (!inUdpMcastPeerReceiveBytes(mcast->peer, remoteAddress, bytes, maxByteCount, bytesReceived)) break;
        if (mcast->gate.admitsIncoming(in___UdpAddressEndpoint(*remoteAddress), bytes, *bytesReceived)) return true;
    }
    *remoteAddress = nullptr;
    *bytesReceived = 0;
    return false;
}

// The rest is the peer's to answer.
static InUdpMcastPeer* peerOf(InUdpMcast* mcast) {
    // Lends the peer without a new reference. The caller's hold on the receiver keeps it alive.
    PB_CHECK( mcast );
    return mcast->peer;
}

int inUdpMcastError(InUdpMcast* mcast) { return inUdpMcastPeerError(peerOf(mcast)); }

void inUdpMcastErrorAddSignalable(InUdpMcast* mcast, PbSignalable* signalable) {
    inUdpMcastPeerErrorAddSignalable(peerOf(mcast), signalable);
}

void inUdpMcastErrorDelSignalable(InUdpMcast* mcast, PbSignalable* signalable) {
    inUdpMcastPeerErrorDelSignalable(peerOf(mcast), signalable);
}

void inUdpMcastReceiveAddAlertable(InUdpMcast* mcast, PbAlertable* alertable) {
    // The peer decides on the wake-up before the gate has seen the datagram, so the receive that
    // follows may return nothing.
    inUdpMcastPeerReceiveAddAlertable(peerOf(mcast), alertable);
}

void inUdpMcastReceiveDelAlertable(InUdpMcast* mcast, PbAlertable* alertable) {
    inUdpMcastPeerReceiveDelAlertable(peerOf(mcast), alertable);
}
