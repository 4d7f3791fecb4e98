#include "in/peer/in_tcp_channel_peer.h"
#include <memory>

struct InTcpChannelPeer : pb::Object<InTcpChannelPeer, in___sort_IN_TCP_CHANNEL_PEER> {
    Ref<PbObj> closure;
    std::shared_ptr<const InTcpChannelPeerFuncs> funcs;

    InTcpChannelPeer(PbObj* closure, std::shared_ptr<const InTcpChannelPeerFuncs> funcs)
        : closure(closure), funcs(std::move(funcs)) {}

    ~InTcpChannelPeer() { funcs->haltFunc(closure); }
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

    InTcpChannelPeerFuncs funcs = {haltFunc,
                                   traceCompleteAnchorFunc,
                                   configurationFunc,
                                   endFunc,
                                   endAddSignalableFunc,
                                   endDelSignalableFunc,
                                   errorFunc,
                                   errorAddSignalableFunc,
                                   errorDelSignalableFunc,
                                   mappedFunc,
                                   mappedAddSignalableFunc,
                                   mappedDelSignalableFunc,
                                   mappedLocalAddressFunc,
                                   activeFunc,
                                   activeAddSignalableFunc,
                                   activeDelSignalableFunc,
                                   sendBytesFunc,
                                   sendAddAlertableFunc,
                                   sendDelAlertableFunc,
                                   receiveBytesFunc,
                                   receiveAddAlertableFunc,
                                   receiveDelAlertableFunc,
                                   terminateFunc};
    return pb::make<InTcpChannelPeer>(closure, std::make_shared<const InTcpChannelPeerFuncs>(funcs));
}

New<InTcpChannelPeer> in___TcpChannelPeerCreateWithFuncs(PbObj* closure, const InTcpChannelPeerFuncs* funcs) {
    PB_CHECK( funcs );
    std::shared_ptr<void> noOwner;
    return pb::make<InTcpChannelPeer>(closure, std::shared_ptr<const InTcpChannelPeerFuncs>(noOwner, funcs));
}

PbObj* in___TcpChannelPeerClosure(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->closure;
}

void inTcpChannelPeerTraceCompleteAnchor(InTcpChannelPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->funcs->traceCompleteAnchorFunc(peer->closure, anchor);
}

void inTcpChannelPeerConfiguration(InTcpChannelPeer* peer, Ref<InStack>* stack, Ref<InTcpAddress>* localAddress,
                                   Ref<InTcpAddress>* remoteAddress, int64_t* flags) {
    PB_CHECK( peer );
    peer->funcs->configurationFunc(peer->closure, stack, localAddress, remoteAddress, flags);
}

int inTcpChannelPeerEnd(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->funcs->endFunc(peer->closure);
}

void inTcpChannelPeerEndAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->endAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerEndDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->endDelSignalableFunc(peer->closure, signalable);
}

int inTcpChannelPeerError(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->funcs->errorFunc(peer->closure);
}

void inTcpChannelPeerErrorAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->errorAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerErrorDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->errorDelSignalableFunc(peer->closure, signalable);
}

int inTcpChannelPeerMapped(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->funcs->mappedFunc(peer->closure);
}

void inTcpChannelPeerMappedAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->mappedAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerMappedDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->mappedDelSignalableFunc(peer->closure, signalable);
}

New<InTcpAddress> inTcpChannelPeerMappedLocalAddress(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->funcs->mappedLocalAddressFunc(peer->closure);
}

int inTcpChannelPeerActive(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    return peer->funcs->activeFunc(peer->closure);
}

void inTcpChannelPeerActiveAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->activeAddSignalableFunc(peer->closure, signalable);
}

void inTcpChannelPeerActiveDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable) {
    PB_CHECK( peer );
    peer->funcs->activeDelSignalableFunc(peer->closure, signalable);
}

int64_t inTcpChannelPeerSendBytes(InTcpChannelPeer* peer, const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( peer );
    return peer->funcs->sendBytesFunc(peer->closure, bytes, byteCount);
}

void inTcpChannelPeerSendAddAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->funcs->sendAddAlertableFunc(peer->closure, alertable);
}

void inTcpChannelPeerSendDelAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->funcs->sendDelAlertableFunc(peer->closure, alertable);
}

int64_t inTcpChannelPeerReceiveBytes(InTcpChannelPeer* peer, uint8_t* bytes, int64_t maxByteCount) {
    PB_CHECK( peer );
    return peer->funcs->receiveBytesFunc(peer->closure, bytes, maxByteCount);
}

void inTcpChannelPeerReceiveAddAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->funcs->receiveAddAlertableFunc(peer->closure, alertable);
}

void inTcpChannelPeerReceiveDelAlertable(InTcpChannelPeer* peer, PbAlertable* alertable) {
    PB_CHECK( peer );
    peer->funcs->receiveDelAlertableFunc(peer->closure, alertable);
}

void inTcpChannelPeerTerminate(InTcpChannelPeer* peer) {
    PB_CHECK( peer );
    peer->funcs->terminateFunc(peer->closure);
}
