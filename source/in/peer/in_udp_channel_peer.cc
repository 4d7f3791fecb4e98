/*
 * Lets a back end supply a UDP channel as plain functions plus a closure. Create checks and stores
 * them, and the calls below it check the peer and forward to the stored function, with the closure
 * as first argument. Error, mapped and receive each have a call for the state or the data and a
 * pair that adds and removes a waiter. Apart from the functions, a peer can carry a socket file,
 * set and read through the two functions at the end. The destructor calls the halt function.
 */
#include "in/peer/in_udp_channel_peer.h"
#include "unix/unix_file.h"

struct InUdpChannelPeer : pb::Object<InUdpChannelPeer, in___sort_IN_UDP_CHANNEL_PEER> {
    Ref<PbObj> closure;
    InPeerHaltFunc haltFunc;
    InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc;
    InUdpChannelPeerConfigurationFunc configurationFunc;
    InPeerStateFunc errorFunc;
    InPeerSignalableFunc errorAddSignalableFunc;
    InPeerSignalableFunc errorDelSignalableFunc;
    InPeerStateFunc mappedFunc;
    InPeerSignalableFunc mappedAddSignalableFunc;
    InPeerSignalableFunc mappedDelSignalableFunc;
    InUdpChannelPeerMappedLocalAddressFunc mappedLocalAddressFunc;
    InUdpChannelPeerSendBytesFunc sendBytesFunc;
    InUdpChannelPeerReceiveBytesFunc receiveBytesFunc;
    InPeerAlertableFunc receiveAddAlertableFunc;
    InPeerAlertableFunc receiveDelAlertableFunc;
    // Null until setSocketFile names a file. The forwarding calls do not look at it, so sending
    // and receiving through the peer still go to the stored functions.
    Ref<UnixFile> socketFile;

    // Here closure and socketFile are both still referenced; they are released after the body,
    // socketFile first because members go in reverse order.
    ~InUdpChannelPeer() { haltFunc(closure); }
};

PB_DEFINE_TYPE(InUdpChannelPeer, inUdpChannelPeer, in, IN_UDP_CHANNEL_PEER);

New<InUdpChannelPeer> inUdpChannelPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InUdpChannelPeerConfigurationFunc configurationFunc, InPeerStateFunc errorFunc,
    InPeerSignalableFunc errorAddSignalableFunc, InPeerSignalableFunc errorDelSignalableFunc,
    InPeerStateFunc mappedFunc, InPeerSignalableFunc mappedAddSignalableFunc,
    InPeerSignalableFunc mappedDelSignalableFunc, InUdpChannelPeerMappedLocalAddressFunc mappedLocalAddressFunc,
    InUdpChannelPeerSendBytesFunc sendBytesFunc, InUdpChannelPeerReceiveBytesFunc receiveBytesFunc,
    InPeerAlertableFunc receiveAddAlertableFunc, InPeerAlertableFunc receiveDelAlertableFunc) {
    // A missing function ends the process here, at creation, rather than at the first call that
    // needs it. The later forwarding calls therefore test peer alone.
    PB_CHECK( haltFunc );
    PB_CHECK( traceCompleteAnchorFunc );
    PB_CHECK( configurationFunc );
    PB_CHECK( errorFunc );
    PB_CHECK( errorAddSignalableFunc );
    PB_CHECK( errorDelSignalableFunc );
    PB_CHECK( mappedFunc );
    PB_CHECK( mappedAddSignalableFunc );
    PB_CHECK( mappedDelSignalableFunc );
    PB_CHECK( mappedLocalAddressFunc );
    PB_CHECK( sendBytesFunc );
    PB_CHECK( receiveBytesFunc );
    PB_CHECK( receiveAddAlertableFunc );
    PB_CHECK( receiveDelAlertableFunc );

    Ref<InUdpChannelPeer> peer = pb::make<InUdpChannelPeer>();
    // errorFunc and mappedFunc share one type, as do the four signalable functions and the two
    // alertable ones. The compiler would accept a swapped pair, so match these assignments by
    // name.
    peer->closure = closure;
    peer->haltFunc = haltFunc;
    peer->traceCompleteAnchorFunc = traceCompleteAnchorFunc;
    peer->configurationFunc = configurationFunc;
    peer->errorFunc = errorFunc;
    peer->errorAddSignalableFunc = errorAddSignalableFunc;
    peer->errorDelSignalableFunc = errorDelSignalableFunc;
    peer->mappedFunc = mappedFunc;
    peer->mappedAddSignalableFunc = mappedAddSignalableFunc;
    peer->mappedDelSignalableFunc = mappedDelSignalableFunc;
    peer->mappedLocalAddressFunc = mappedLocalAddressFunc;
    peer->sendBytesFunc = sendBytesFunc;
    peer->receiveBytesFunc = receiveBytesFunc;
    peer->receiveAddAlertableFunc = receiveAddAlertableFunc;
    peer->receiveDelAlertableFunc = receiveDelAlertableFunc;
    return peer;
}

void inUdpChannelPeerTraceCompleteAnchor(InUdpChannelPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->traceCompleteAnchorFunc(peer->closure, anchor);
}

void inUdpChannelPeerConfiguration(InUdpChannelPeer* peer, Ref<InStack>* stack, Ref<InUdpAddress>* localAddress,
                                   int64_t* flags) {
    PB_CHECK( peer );
    peer->configurationFunc(peer->closure, stack, localAddress, flags);
}

int inUdpChannelPeerError(InUdpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->errorFunc(peer->closure);
}

// The waiter is handed on as it is; the peer keeps no list, so the back end has to track who waits
// and match a later Del to it.
void inUdpChannelPeerErrorAddSignalable(InUdpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorAddSignalableFunc(peer->closure, signalable);
}

void inUdpChannelPeerErrorDelSignalable(InUdpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorDelSignalableFunc(peer->closure, signalable);
}

int inUdpChannelPeerMapped(InUdpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->mappedFunc(peer->closure);
}

void inUdpChannelPeerMappedAddSignalable(InUdpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->mappedAddSignalableFunc(peer->closure, signalable);
}

void inUdpChannelPeerMappedDelSignalable(InUdpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->mappedDelSignalableFunc(peer->closure, signalable);
}

New<InUdpAddress> inUdpChannelPeerMappedLocalAddress(InUdpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->mappedLocalAddressFunc(peer->closure);
}

void inUdpChannelPeerSendBytes(InUdpChannelPeer* peer, InUdpAddress* remoteAddress, const uint8_t* bytes,
                               int64_t byteCount) {
    PB_CHECK( peer );
    peer->sendBytesFunc(peer->closure, remoteAddress, bytes, byteCount);
}

// receiveBytesFunc has to keep to maxByteCount itself, as nothing here bounds what it writes to
// bytes.
int inUdpChannelPeerReceiveBytes(InUdpChannelPeer* peer, Ref<InUdpAddress>* remoteAddress, uint8_t* bytes,
                                 int64_t maxByteCount, int64_t* bytesReceived) {
    PB_CHECK( peer );
    return peer->receiveBytesFunc(peer->closure, remoteAddress, bytes, maxByteCount, bytesReceived);
}

// Receiving takes a PbAlertable, where the error and mapped states take a PbSignalable.
void inUdpChannelPeerReceiveAddAlertable(InUdpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->receiveAddAlertableFunc(peer->closure, alertable);
}

void inUdpChannelPeerReceiveDelAlertable(InUdpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->receiveDelAlertableFunc(peer->closure, alertable);
}

// The field has no lock, so the set must come before other threads can reach the peer. Null leaves
// the peer without a socket.
void in::setSocketFile(InUdpChannelPeer* peer, UnixFile* optionalFile) { peer->socketFile = optionalFile; }

UnixFile* in::socketFile(InUdpChannelPeer* peer) { return peer->socketFile; }
