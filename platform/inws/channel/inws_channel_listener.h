// Hands out the connections that come in on a stack. While a stack has no listener, it answers them with 503. Any
// thread may call. A null argument ends the process unless it is called optional.
#pragma once
#include "inws/channel/inws_channel_proposal.h"

struct InFilter;

extern "C" {
PB_TYPE(InwsChannelListener, inwsChannelListener, inws, INWS_CHANNEL_LISTENER);

// Null while the stack has another listener.
New<InwsChannelListener> inwsChannelListenerTryCreate(InwsStack* stack, TrAnchor* optionalAnchor);
New<InwsStack> inwsChannelListenerStack(InwsChannelListener* lsn);

// From now on, a connection from an address that the filter refuses is closed as soon as it comes in.
void inws___ChannelListenerSetFilter(InwsChannelListener* lsn, InFilter* optionalFilter);

// The oldest connection whose request has come and is valid, or null.
New<InwsChannelProposal> inwsChannelListenerListen(InwsChannelListener* lsn);

// Add asks for one wake-up when a proposal waits. If one does already, it comes at once. The alertable must not
// call the listener itself: usually it schedules a process.
void inwsChannelListenerListenAddAlertable(InwsChannelListener* lsn, PbAlertable* alertable);
void inwsChannelListenerListenDelAlertable(InwsChannelListener* lsn, PbAlertable* alertable);
}
