// One way for SIP messages to and from one remote address: a connection, or a share of the component's UDP channel.
// The component makes flows as they are needed. A flow learns its own address and name, becomes active, and ends when
// its channel does, when it is terminated, or when nobody has held it for flowMaxIdleTime. It is held by its owner
// (siptp_flow_owner.h) and by its users, among which are all messages that came or went on it.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional; nothing that the
// peer does will. Watchers are told outside the flow's lock, so they may ask it at once. Releasing the last reference
// terminates the flow.
#pragma once
#include "siptp/base/siptp_flow_flags.h"
#include "siptp/base/siptp_flow_type.h"

struct InTcpChannel;
struct InUdpChannel;
struct InUdpPacket;
struct InsTlsChannel;
struct InwsChannel;
struct PbAlertable;
struct PbSignalable;
struct SipsnMessage;
struct SiptpAddress;
struct SiptpFlowSendJob;
struct SiptpOptions;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpFlow, siptpFlow, siptp, SIPTP_FLOW);
void siptpFlowTraceCompleteAnchor(SiptpFlow* flow, TrAnchor* anchor);

// These never change.
int64_t siptpFlowType(SiptpFlow* flow);       // SIPTP_FLOW_TYPE_*
int64_t siptpFlowTransport(SiptpFlow* flow);  // SIPBN_TRANSPORT_*
New<SiptpAddress> siptpFlowRemoteAddress(SiptpFlow* flow);

// Our end as the peer sees it. Null at first; known before the flow becomes active, and the same from then on.
New<SiptpAddress> siptpFlowLocalAddress(SiptpFlow* flow);
int siptpFlowHasLocalAddress(SiptpFlow* flow);
New<PbString> siptpFlowLocalIri(SiptpFlow* flow);
int siptpFlowHasLocalIri(SiptpFlow* flow);

int64_t siptpFlowFlags(SiptpFlow* flow);  // SIPTP_FLOW_FLAG_*, as an owner has set them

// Each of these happens once and stays true: a flow that has ended still reads as active if it ever was. An error comes
// just before the end. A flow whose termination is desired ends when nobody holds it, and after
// flowMaxTerminateDesiredTime at the latest.
int siptpFlowActive(SiptpFlow* flow);
void siptpFlowActiveAddSignalable(SiptpFlow* flow, PbSignalable* signalable);
void siptpFlowActiveDelSignalable(SiptpFlow* flow, PbSignalable* signalable);
int siptpFlowTerminateDesired(SiptpFlow* flow);
void siptpFlowTerminateDesiredAddSignalable(SiptpFlow* flow, PbSignalable* signalable);
void siptpFlowTerminateDesiredDelSignalable(SiptpFlow* flow, PbSignalable* signalable);
int siptpFlowError(SiptpFlow* flow);
void siptpFlowErrorAddSignalable(SiptpFlow* flow, PbSignalable* signalable);
void siptpFlowErrorDelSignalable(SiptpFlow* flow, PbSignalable* signalable);
int siptpFlowEnd(SiptpFlow* flow);
void siptpFlowEndAddSignalable(SiptpFlow* flow, PbSignalable* signalable);
void siptpFlowEndDelSignalable(SiptpFlow* flow, PbSignalable* signalable);

// Add asks for one signal, at the next change of Active, TerminateDesired, End or the flags.
void siptpFlowUpdateAddSignalable(SiptpFlow* flow, PbSignalable* signalable);
void siptpFlowUpdateDelSignalable(SiptpFlow* flow, PbSignalable* signalable);

// These come and go. Add asks for one wake-up, when it becomes true or at once when it is.
int siptpFlowUnowned(SiptpFlow* flow);
void siptpFlowUnownedAddAlertable(SiptpFlow* flow, PbAlertable* alertable);
void siptpFlowUnownedDelAlertable(SiptpFlow* flow, PbAlertable* alertable);
int siptpFlowUnused(SiptpFlow* flow);
void siptpFlowUnusedAddAlertable(SiptpFlow* flow, PbAlertable* alertable);
void siptpFlowUnusedDelAlertable(SiptpFlow* flow, PbAlertable* alertable);

// The rest is for the module itself.
PB_TYPE(SiptpFlowImp, siptp___FlowImp, siptp, SIPTP___FLOW_IMP);

// Flows that belong to no component. The remote address must have the channel's transport, the type is
// SIPTP_FLOW_TYPE_OUTGOING or SIPTP_FLOW_TYPE_INCOMING, and the MTU is -1 when it is not known.
New<SiptpFlow> siptp___FlowCreateUdp(InUdpChannel* inUdpChannel, SiptpAddress* remoteAddress, SiptpOptions* opt,
                                     int64_t mtu, TrAnchor* optionalAnchor);
New<SiptpFlow> siptp___FlowCreateTcp(InTcpChannel* inTcpChannel, SiptpAddress* remoteAddress, int64_t type,
                                     SiptpOptions* opt, TrAnchor* optionalAnchor);
New<SiptpFlow> siptp___FlowCreateTls(InsTlsChannel* insTlsChannel, SiptpAddress* remoteAddress, int64_t type,
                                     SiptpOptions* opt, TrAnchor* optionalAnchor);
New<SiptpFlow> siptp___FlowCreateInws(InwsChannel* inwsChannel, SiptpAddress* remoteAddress, int64_t type,
                                      SiptpOptions* opt, TrAnchor* optionalAnchor);

// Gives a UDP flow a datagram from its remote address. The flow does not read its channel.
void siptp___FlowVirtualUdpReceived(SiptpFlow* flow, InUdpPacket* pkt);

// The next message of a flow that belongs to no component, or null. Those of the others go to the component's queue.
New<SipsnMessage> siptp___FlowReceive(SiptpFlow* flow);
void siptp___FlowReceiveAddAlertable(SiptpFlow* flow, PbAlertable* alertable);
void siptp___FlowReceiveDelAlertable(SiptpFlow* flow, PbAlertable* alertable);

// Queues the job behind the others. A flow that has ended ends it at once.
void siptp___FlowSend(SiptpFlow* flow, SiptpFlowSendJob* job);

// Whether it may carry a message that did not ask for this very flow.
int siptp___FlowAcquirable(SiptpFlow* flow);

// There is one owner at most. Unregistering too often, or setting flags without an owner, ends the process.
int siptp___FlowOwnerTryRegister(SiptpFlow* flow);
void siptp___FlowOwnerUnregister(SiptpFlow* flow);
void siptp___FlowOwnerSetFlags(SiptpFlow* flow, int64_t flags);
void siptp___FlowUserRegister(SiptpFlow* flow);
void siptp___FlowUserUnregister(SiptpFlow* flow);

// The milliseconds since it was last held or carried a message, or since it was made; 0 while it is held or closing.
int64_t siptp___FlowIdleTime(SiptpFlow* flow);

void siptp___FlowSetTerminateDesired(SiptpFlow* flow);
void siptp___FlowTerminate(SiptpFlow* flow);  // a connection ends when the peer has closed too, or after 32 s
}
