// Listens for TLS connections on a local port: a TCP listener, and the stack that its connections are made on. The
// port is closed with the last reference.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "ins/tls/ins_tls_channel_proposal.h"

extern "C" {
PB_TYPE(InsTlsChannelListener, insTlsChannelListener, ins, INS_TLS_CHANNEL_LISTENER);

// Null when inTcpChannelListenerTryCreate, which gets the arguments behind the stack, returns null.
New<InsTlsChannelListener> insTlsChannelListenerTryCreate(InsStack* stack, InStack* inStack,
                                                          InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                                          InFilter* optionalFilter, int64_t optionalLocalPort,
                                                          int64_t tcpFlags, TrAnchor* optionalAnchor);
void insTlsChannelListenerTraceCompleteAnchor(InsTlsChannelListener* lsn, TrAnchor* anchor);
New<InsStack> insTlsChannelListenerStack(InsTlsChannelListener* lsn);

// The next connection that waits. Null when there is none, or after an error. Add asks for one wake-up when one waits.
New<InsTlsChannelProposal> insTlsChannelListenerListen(InsTlsChannelListener* lsn);
void insTlsChannelListenerListenAddAlertable(InsTlsChannelListener* lsn, PbAlertable* alertable);
void insTlsChannelListenerListenDelAlertable(InsTlsChannelListener* lsn, PbAlertable* alertable);

// All others are those of the TCP listener.
New<InStack> insTlsChannelListenerInStack(InsTlsChannelListener* lsn);
New<InQosStack> insTlsChannelListenerQosStack(InsTlsChannelListener* lsn);
int insTlsChannelListenerHasQosStack(InsTlsChannelListener* lsn);
New<InMapStack> insTlsChannelListenerMapStack(InsTlsChannelListener* lsn);
int insTlsChannelListenerHasMapStack(InsTlsChannelListener* lsn);
New<InFilter> insTlsChannelListenerFilter(InsTlsChannelListener* lsn);
int insTlsChannelListenerHasFilter(InsTlsChannelListener* lsn);
New<InTcpAddress> insTlsChannelListenerLocalAddress(InsTlsChannelListener* lsn);
int64_t insTlsChannelListenerTcpFlags(InsTlsChannelListener* lsn);

int insTlsChannelListenerError(InsTlsChannelListener* lsn);
void insTlsChannelListenerErrorAddSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable);
void insTlsChannelListenerErrorDelSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable);
int insTlsChannelListenerMapped(InsTlsChannelListener* lsn);
void insTlsChannelListenerMappedAddSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable);
void insTlsChannelListenerMappedDelSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable);
New<InTcpAddress> insTlsChannelListenerMappedLocalAddress(InsTlsChannelListener* lsn);  // null until it is mapped
}
