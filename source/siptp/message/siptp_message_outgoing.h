// Sends one SIP message. It tries one flow after the other until one has taken the bytes:
//   1. the preferred flow;
//   2. for a response, the flow of its request, if that is a connection;
//   3. the flows of the pool group;
//   4. the flows to the preferred location, or else to each location of the next hop, which are opened when needed.
// A flow to a location that fails is replaced by a fresh one, once. So is a preferred UDP flow, which may only have
// made room for another; but not one that was closed for idleness, unless it has an owner or a SiptpFlowUser. A message
// that is too large for UDP goes by TCP, if that opens within 2 s. Nothing more is tried after 32 s, when the
// transaction has ended.
//
// Where a response may go depends on who has asked. The flow of the request tells that; without it, the response's Via,
// which a program that sends responses on has from a stranger.
//
// The work begins in Create, which never waits and is mostly done when it returns. Releasing the outgoing message does
// not stop it. As long as it exists, it is a user of the flows that it was given and of the one that carried it.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "pb/object/pb_object.h"

struct PbSignalable;
struct PbVector;
struct SipsnMessage;
struct SiptpComponent;
struct SiptpFlow;
struct SiptpLocation;
struct SiptpPoolGroup;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpMessageOutgoing, siptpMessageOutgoing, siptp, SIPTP_MESSAGE_OUTGOING);

// Never returns null. A request gets our Via on top, with the branch if given; with strictRouting its Request-URI is
// located even when it has a Route. The send filters are a vector of SiptpSendFilter. Strict routing or a branch for a
// response, a request flow for a request, and a branch that fails sipsnBranchOk end the process.
New<SiptpMessageOutgoing> siptpMessageOutgoingCreate(SiptpComponent* comp, SipsnMessage* msg, int strictRouting,
                                                     SiptpFlow* optionalPreferredFlow,
                                                     SiptpFlow* optionalResponseRequestFlow,
                                                     SiptpPoolGroup* optionalPoolGroup,
                                                     SiptpLocation* optionalPreferredLocation, PbString* optionalBranch,
                                                     PbVector* optionalSendFilters, TrAnchor* optionalAnchor);
void siptpMessageOutgoingTraceCompleteAnchor(SiptpMessageOutgoing* mo, TrAnchor* anchor);

// What it was created with; null for what was not given. The message has the headers that the kind of peer asks for
// (SIPTP_DEFAULTS_*), but not our Via.
New<SiptpComponent> siptpMessageOutgoingComponent(SiptpMessageOutgoing* mo);
New<SipsnMessage> siptpMessageOutgoingMessage(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingStrictRouting(SiptpMessageOutgoing* mo);
New<SiptpFlow> siptpMessageOutgoingPreferredFlow(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasPreferredFlow(SiptpMessageOutgoing* mo);
New<SiptpFlow> siptpMessageOutgoingResponseRequestFlow(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasResponseRequestFlow(SiptpMessageOutgoing* mo);
New<SiptpPoolGroup> siptpMessageOutgoingPoolGroup(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasPoolGroup(SiptpMessageOutgoing* mo);
New<SiptpLocation> siptpMessageOutgoingPreferredLocation(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasPreferredLocation(SiptpMessageOutgoing* mo);
New<PbString> siptpMessageOutgoingBranch(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasBranch(SiptpMessageOutgoing* mo);
New<PbVector> siptpMessageOutgoingSendFilters(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasSendFilters(SiptpMessageOutgoing* mo);

// The end comes exactly once. Without an error, a connection has taken all bytes or a datagram is on its way; nothing
// is known of their arrival. The reason for an error is in the trace.
int siptpMessageOutgoingEnd(SiptpMessageOutgoing* mo);
void siptpMessageOutgoingEndAddSignalable(SiptpMessageOutgoing* mo, PbSignalable* signalable);
void siptpMessageOutgoingEndDelSignalable(SiptpMessageOutgoing* mo, PbSignalable* signalable);
int siptpMessageOutgoingError(SiptpMessageOutgoing* mo);
void siptpMessageOutgoingErrorAddSignalable(SiptpMessageOutgoing* mo, PbSignalable* signalable);
void siptpMessageOutgoingErrorDelSignalable(SiptpMessageOutgoing* mo, PbSignalable* signalable);

// Where it went; null before the end and after an error. There is a location only when one led to the flow.
New<SiptpFlow> siptpMessageOutgoingFlow(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasFlow(SiptpMessageOutgoing* mo);
New<SiptpLocation> siptpMessageOutgoingLocation(SiptpMessageOutgoing* mo);
int siptpMessageOutgoingHasLocation(SiptpMessageOutgoing* mo);

PB_TYPE(SiptpMessageOutgoingImp, siptp___MessageOutgoingImp, siptp, SIPTP___MESSAGE_OUTGOING_IMP);
}
