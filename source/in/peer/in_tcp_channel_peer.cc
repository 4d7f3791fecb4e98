#include "in/peer/in_tcp_channel_peer.h"

struct InTcpChannelPeer : pb::Object<InTcpChannelPeer, in___sort_IN_TCP_CHANNEL_PEER> {
    Ref<PbObj> closure;
    InPeerHaltFunc haltFunc;
    InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc;
    InTcpChannelPeerConfigurationFunc configurationFunc;
    InPeerStateFunc endFunc;
    InPeerSignalableFunc endAddSignalableFunc;
    InPeerSignalableFunc endDelSignalableFunc;
    InPeerStateFunc errorFunc;
    InPeerSignalableFunc errorAddSignalableFunc;
    InPeerSignalableFunc errorDelSignalableFunc;
    InPeerStateFunc mappedFunc;
    InPeerSignalableFunc mappedAddSignalableFunc;
    InPeerSignalableFunc mappedDelSignalableFunc;
    InTcpChannelPeerMappedLocalAddressFunc mappedLocalAddressFunc;
    InPeerStateFunc activeFunc;
    InPeerSignalableFunc activeAddSignalableFunc;
    InPeerSignalableFunc activeDelSignalableFunc;
    InTcpChannelPeerSendBytesFunc sendBytesFunc;
    InPeerAlertableFunc sendAddAlertableFunc;
    InPeerAlertableFunc sendDelAlertableFunc;
    InTcpChannelPeerReceiveBytesFunc receiveBytesFunc;
    InPeerAlertableFunc receiveAddAlertableFunc;
    InPeerAlertableFunc receiveDelAlertableFunc;
    InTcpChannelPeerTerminateFunc terminateFunc;

    ~InTcpChannelPeer() { haltFunc(closure); }
};

PB_DEFINE_TYPE(InTcpChannelPeer, inTcpChannelPeer, in, IN_TCP_CHANNEL_PEER);

New<InTcpChannelPeer> inTcpChannelPeerCreate(
    PbObj* closure, InPeerHaltFunc haltFunc, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InTcpChannelPeerConfigurationFunc configurationFunc, InPeerStateFunc endFunc,
    InPeerSignalableFunc endAddSignalableFunc, InPeerSignalableFunc endDelSignalableFunc, InPeerStateFunc errorFunc,
    InPeerSignalableFunc errorAddSignalableFunc, InPeerSignalableFunc errorDelSignalableFunc,
    InPeerStateFunc mappedFunc, InPeerSignalableFunc mappedAddSignalableFunc,
    InPeerSignalableFunc mappedDelSignalableFunc, InTcpChannelPeerMappedLocalAddressFunc mappedLocalAddressFunc,
    InPeerStateFunc activeFunc, InPeerSignalableFunc activeAddSignalableFunc,
    InPeerSignalableFunc activeDelSignalableFunc, InTcpChannelPeerSendBytesFunc sendBytesFunc,
    InPeerAlertableFunc sendAddAlertableFunc, InPeerAlertableFunc sendDelAlertableFunc,
    InTcpChannelPeerReceiveBytesFunc receiveBytesFunc, InPeerAlertableFunc receiveAddAlertableFunc,
    InPeerAlertableFunc receiveDelAlertableFunc, InTcpChannelPeerTerminateFunc terminateFunc) {
    PB_CHECK( haltFunc );
    PB_CHECK( traceCompleteAnchorFunc );
    PB_CHECK( configurationFunc );
    PB_CHECK( endFunc );
    PB_CHECK( endAddSignalableFunc );
    PB_CHECK( endDelSignalableFunc );
    PB_CHECK( errorFunc );
    PB_CHECK( errorAddSignalableFunc );
    PB_CHECK( errorDelSignalableFunc );
    PB_CHECK( mappedFunc );
    PB_CHECK( mappedAddSignalableFunc );
    PB_CHECK( mappedDelSignalableFunc );
    PB_CHECK( mappedLocalAddressFunc );
    PB_CHECK( activeFunc );
    PB_CHECK( activeAddSignalableFunc );
    PB_CHECK( activeDelSignalableFunc );
    PB_CHECK( sendBytesFunc );
    PB_CHECK( sendAddAlertableFunc );
    PB_CHECK( sendDelAlertableFunc );
    PB_CHECK( receiveBytesFunc );
    PB_CHECK( receiveAddAlertableFunc );
    PB_CHECK( receiveDelAlertableFunc );
    PB_CHECK( terminateFunc );

    Ref<InTcpChannelPeer> peer = pb::make<InTcpChannelPeer>();
    peer->closure = closure;
    peer->haltFunc = haltFunc;
    peer->traceCompleteAnchorFunc = traceCompleteAnchorFunc;
    peer->configurationFunc = configurationFunc;
    peer->endFunc = endFunc;
    peer->endAddSignalableFunc = endAddSignalableFunc;
    peer->endDelSignalableFunc = endDelSignalableFunc;
    peer->errorFunc = errorFunc;
    peer->errorAddSignalableFunc = errorAddSignalableFunc;
    peer->errorDelSignalableFunc = errorDelSignalableFunc;
    peer->mappedFunc = mappedFunc;
    peer->mappedAddSignalableFunc = mappedAddSignalableFunc;
    peer->mappedDelSignalableFunc = mappedDelSignalableFunc;
    peer->mappedLocalAddressFunc = mappedLocalAddressFunc;
    peer->activeFunc = activeFunc;
    peer->activeAddSignalableFunc = activeAddSignalableFunc;
    peer->activeDelSignalableFunc = activeDelSignalableFunc;
    peer->sendBytesFunc = sendBytesFunc;
    peer->sendAddAlertableFunc = sendAddAlertableFunc;
    peer->sendDelAlertableFunc = sendDelAlertableFunc;
    peer->receiveBytesFunc = receiveBytesFunc;
    peer->receiveAddAlertableFunc = receiveAddAlertableFunc;
    peer->receiveDelAlertableFunc = receiveDelAlertableFunc;
    peer->terminateFunc = terminateFunc;
    return peer;
}

void inTcpChannelPeerTraceCompleteAnchor(InTcpChannelPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->traceCompleteAnchorFunc(peer->closure, anchor);
}

void inTcpChannelPeerConfiguration(InTcpChannelPeer* peer, InStack** stack, InTcpAddress** localAddress,
                                   InTcpAddress** remoteAddress, int64_t* flags) {
    PB_CHECK( peer );
    peer->configurationFunc(peer->closure, stack, localAddress, remoteAddress, flags);
}

int inTcpChannelPeerEnd(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->endFunc(peer->closure);
}

void inTcpChannelPeerEndAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->endAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerEndDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->endDelSignalableFunc(peer->closure, signalable);
}

int inTcpChannelPeerError(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->errorFunc(peer->closure);
}

void inTcpChannelPeerErrorAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerErrorDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->errorDelSignalableFunc(peer->closure, signalable);
}

int inTcpChannelPeerMapped(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->mappedFunc(peer->closure);
}

void inTcpChannelPeerMappedAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->mappedAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerMappedDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->mappedDelSignalableFunc(peer->closure, signalable);
}

New<InTcpAddress> inTcpChannelPeerMappedLocalAddress(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->mappedLocalAddressFunc(peer->closure);
}

int inTcpChannelPeerActive(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->activeFunc(peer->closure);
}

void inTcpChannelPeerActiveAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->activeAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerActiveDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->activeDelSignalableFunc(peer->closure, signalable);
}

int64_t inTcpChannelPeerSendBytes(InTcpChannelPeer* peer, const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( peer );
    return peer->sendBytesFunc(peer->closure, bytes, byteCount);
}

void inTcpChannelPeerSendAddAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->sendAddAlertableFunc(peer->closure, alertable);
}

void inTcpChannelPeerSendDelAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->sendDelAlertableFunc(peer->closure, alertable);
}

int64_t inTcpChannelPeerReceiveBytes(InTcpChannelPeer* peer, uint8_t* bytes, int64_t maxByteCount) {
    PB_CHECK( peer );
    return peer->receiveBytesFunc(peer->closure, bytes, maxByteCount);
}

void inTcpChannelPeerReceiveAddAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->receiveAddAlertableFunc(peer->closure, alertable);
}

void inTcpChannelPeerReceiveDelAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->receiveDelAlertableFunc(peer->closure, alertable);
}

void inTcpChannelPeerTerminate(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    peer->terminateFunc(peer->closure);
}
