// The registry of a component's flows; all comments call it so. It makes a flow for each new peer and for each address
// that a message is to go to, holds the flows until they end, keeps their number within maxFlows, and queues what they
// receive.
//
// Only the module itself uses it. Any thread may call. Null arguments end the process, unless their name says that
// they are optional.
#pragma once
#include "siptp/flow/siptp_message_incoming.h"

struct InAddress;
struct InFilter;
struct InMapStack;
struct InNwInterface;
struct InQosStack;
struct InStack;
struct InTcpChannelListener;
struct InsStack;
struct InsTlsChannelListener;
struct InwsChannelListener;
struct InwsStack;
struct PbVector;
struct SiptpLocation;

extern "C" {
PB_TYPE(SiptpComponentFlows, siptp___ComponentFlows, siptp, SIPTP___COMPONENT_FLOWS);

// The registry lives until it is halted, which must happen exactly once. Its flows end when it is freed, unless
// somebody else holds them.
New<SiptpComponentFlows> siptp___ComponentFlowsCreate(SiptpOptions* options, TrAnchor* optionalAnchor);
void siptp___ComponentFlowsHalt(SiptpComponentFlows* flows);

// Replaces all that the registry works with; each argument behind the options may be null. The flows of a former UDP
// channel go on until nobody holds them, or until its port is wanted for the next one.
void siptp___ComponentFlowsConfigure(SiptpComponentFlows* flows, SiptpOptions* opt, InStack* inStack,
                                     InAddress* inStackAddress, InNwInterface* primaryInterface, InQosStack* inQosStack,
                                     InMapStack* inMapStack, InFilter* inFilter, InsStack* insStack,
                                     InwsStack* inwsStack, InUdpChannel* udpChannel, InTcpChannelListener* tcpListener,
                                     InsTlsChannelListener* tlsListener, InwsChannelListener* inwsListener,
                                     PbString* localIri);

// As siptpComponentReceive and its alert.
New<SiptpMessageIncoming> siptp___ComponentFlowsReceive(SiptpComponentFlows* flows);
void siptp___ComponentFlowsReceiveAddAlertable(SiptpComponentFlows* flows, PbAlertable* alertable);
void siptp___ComponentFlowsReceiveDelAlertable(SiptpComponentFlows* flows, PbAlertable* alertable);

// The acquirable flows to the address, the oldest first. When there is none, a new one; when that can't or may not be
// made, the vector is empty and the trace tells why.
New<PbVector> siptp___ComponentFlowsAcquireFlows(SiptpComponentFlows* flows, SiptpAddress* remoteAddress,
                                                 TrAnchor* optionalAnchor);

// A new flow on which the caller is registered as the owner; null as for siptpFlowOwnerTryCreate.
New<SiptpFlow> siptp___ComponentFlowsTryCreateOwnedFlow(SiptpComponentFlows* flows, SiptpLocation* location,
                                                        int64_t flags, TrAnchor* optionalAnchor);
}
