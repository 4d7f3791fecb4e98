// The back end of a TCP channel; see in_peer.h. What its functions mean is told in in_tcp_channel.h.
#pragma once
#include "in/endpoint/in_tcp_address.h"
#include "in/peer/in_peer.h"

extern "C" {
using InTcpChannelPeerConfigurationFunc = void (*)(PbObj* closure, Ref<InStack>* stack, Ref<InTcpAddress>* localAddress,
                                                   Ref<InTcpAddress>* remoteAddress, int64_t* flags);
using InTcpChannelPeerMappedLocalAddressFunc = New<InTcpAddress> (*)(PbObj* closure);
using InTcpChannelPeerSendBytesFunc = int64_t (*)(PbObj* closure, const uint8_t* bytes, int64_t byteCount);
using InTcpChannelPeerReceiveBytesFunc = int64_t (*)(PbObj* closure, uint8_t* bytes, int64_t maxByteCount);
using InTcpChannelPeerTerminateFunc = void (*)(PbObj* closure);

PB_TYPE(InTcpChannelPeer, inTcpChannelPeer, in, IN_TCP_CHANNEL_PEER);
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
    InPeerAlertableFunc receiveDelAlertableFunc, InTcpChannelPeerTerminateFunc terminateFunc);

// For a back end with many channels, which then share one table. It must outlive them, and no entry may be null.
struct InTcpChannelPeerFuncs {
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
};

New<InTcpChannelPeer> in___TcpChannelPeerCreateWithFuncs(PbObj* closure, const InTcpChannelPeerFuncs* funcs);

PbObj* in___TcpChannelPeerClosure(InTcpChannelPeer* peer);  // lent, and null if the back end has none

void inTcpChannelPeerTraceCompleteAnchor(InTcpChannelPeer* peer, TrAnchor* anchor);
void inTcpChannelPeerConfiguration(InTcpChannelPeer* peer, Ref<InStack>* stack, Ref<InTcpAddress>* localAddress,
                                   Ref<InTcpAddress>* remoteAddress, int64_t* flags);

int inTcpChannelPeerEnd(InTcpChannelPeer* peer);
void inTcpChannelPeerEndAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);
void inTcpChannelPeerEndDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);
int inTcpChannelPeerError(InTcpChannelPeer* peer);
void inTcpChannelPeerErrorAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);
void inTcpChannelPeerErrorDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);

int inTcpChannelPeerMapped(InTcpChannelPeer* peer);
void inTcpChannelPeerMappedAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);
void inTcpChannelPeerMappedDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);
New<InTcpAddress> inTcpChannelPeerMappedLocalAddress(InTcpChannelPeer* peer);

int inTcpChannelPeerActive(InTcpChannelPeer* peer);
void inTcpChannelPeerActiveAddSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);
void inTcpChannelPeerActiveDelSignalable(InTcpChannelPeer* peer, PbSignalable* signalable);

int64_t inTcpChannelPeerSendBytes(InTcpChannelPeer* peer, const uint8_t* bytes, int64_t byteCount);
void inTcpChannelPeerSendAddAlertable(InTcpChannelPeer* peer, PbAlertable* alertable);
void inTcpChannelPeerSendDelAlertable(InTcpChannelPeer* peer, PbAlertable* alertable);

int64_t inTcpChannelPeerReceiveBytes(InTcpChannelPeer* peer, uint8_t* bytes, int64_t maxByteCount);
void inTcpChannelPeerReceiveAddAlertable(InTcpChannelPeer* peer, PbAlertable* alertable);
void inTcpChannelPeerReceiveDelAlertable(InTcpChannelPeer* peer, PbAlertable* alertable);

void inTcpChannelPeerTerminate(InTcpChannelPeer* peer);
}
