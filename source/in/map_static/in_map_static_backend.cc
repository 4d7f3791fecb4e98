/*
 * Plugs static map stacks into the general map stack. Startup registers createPeer() for the sort
 * of static stacks; it builds a peer that carries the stack as its back end, together with the
 * four functions here. Each later call through that peer brings the back end along as a plain
 * PbObj, which stackOf() turns back into the stack before the matching wrapper function gets it.
 */
#include "in/map_static/in_map_static_backend.h"
#include "in/map/in_map_stack_backend.h"
#include "in/map_static/in_map_static_wrappers.h"

// The sort is checked before the cast, so a back end of another type ends the process.
static InMapStaticStack* stackOf(PbObj* backend) {
    PB_CHECK( backend );
    PB_CHECK( pbObjSort( backend ) == inMapStaticStackSort() );
    return inMapStaticStackFrom(backend);
}

static void traceCompleteAnchor(PbObj* backend, TrAnchor* anchor) {
    inMapStaticStackTraceCompleteAnchor(stackOf(backend), anchor);
}

static New<InTcpChannelPeer> wrapTcpChannel(PbObj* backend, InTcpChannelPeer* tcp, TrAnchor* optionalAnchor) {
    return in___MapStaticTryWrapTcpChannelPeer(stackOf(backend), tcp, optionalAnchor);
}

static New<InTcpChannelListenerPeer> wrapListener(PbObj* backend, InTcpChannelListenerPeer* tclp,
                                                  TrAnchor* optionalAnchor) {
    return in___MapStaticTryWrapTcpChannelListenerPeer(stackOf(backend), tclp, optionalAnchor);
}

static New<InUdpChannelPeer> wrapUdpChannel(PbObj* backend, InUdpChannelPeer* ucp, TrAnchor* optionalAnchor) {
    return in___MapStaticTryWrapUdpChannelPeer(stackOf(backend), ucp, optionalAnchor);
}

New<InMapStackPeer> in___MapStaticStackPeerCreate(InMapStaticStack* stack) {
    PB_CHECK( stack );
    return inMapStackPeerCreate(inMapStaticStackObj(stack), traceCompleteAnchor, wrapTcpChannel, wrapListener,
                                wrapUdpChannel);
}

static New<InMapStackPeer> createPeer(PbObj*, PbObj* backend) {
    return in___MapStaticStackPeerCreate(stackOf(backend));
}

// Owns the registration's reference from startup until shutdown drops it.
static InMapStackBackend* registration;

void in___MapStaticStackBackendStartup() {
    registration = inMapStackBackendCreate(inMapStaticStackSort(), createPeer, nullptr).obj;
}

void in___MapStaticStackBackendShutdown() { pb::drop(registration); }
