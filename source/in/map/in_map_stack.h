// A map stack, the configurable sort IN_MAP_STACK. It tells channels and listeners by which address the outside reaches
// them, as a NAT in front of the host shows it. The work is done by the back end that its options name, such as a
// static map stack. While there is none, no channel can be created with the map stack.
//
// Any thread may call. A null argument ends the process, unless it is optional.
#pragma once
#include "in/map/in_map_options.h"
#include "in/map/in_map_stack_peer.h"

extern "C" {
void in___MapStackCsStartup();
void in___MapStackCsShutdown();

PB_TYPE(InMapStack, inMapStack, in, IN_MAP_STACK);
PB_TYPE(InMapStackImp, in___MapStackImp, in, IN___MAP_STACK_IMP);

// A back end that exists is in use when this returns.
New<InMapStack> inMapStackCreate(InMapOptions* options, TrAnchor* optionalAnchor);
void inMapStackTraceCompleteAnchor(InMapStack* stack, TrAnchor* anchor);

// New options are returned at once, and applied in the background. Channels that exist keep their mapping.
New<InMapOptions> inMapStackOptions(InMapStack* stack);
void inMapStackSetOptions(InMapStack* stack, InMapOptions* options);

// The peer is null while no back end is found, or its sort is not registered. Add asks for one wake-up when another
// object becomes the back end. Register first, then read.
New<InMapStackPeer> inMapStackPeer(InMapStack* stack);
int inMapStackHasPeer(InMapStack* stack);
void inMapStackPeerAddSignalable(InMapStack* stack, PbSignalable* signalable);
void inMapStackPeerDelSignalable(InMapStack* stack, PbSignalable* signalable);

// Replaces the caller's references by the applied options and the peer; each pointer may be null. Add asks for one
// wake-up when either changes.
void in___MapStackConfiguration(InMapStack* stack, Ref<InMapOptions>* options, Ref<InMapStackPeer>* peer);
void in___MapStackConfigurationAddSignalable(InMapStack* stack, PbSignalable* signalable);
void in___MapStackConfigurationDelSignalable(InMapStack* stack, PbSignalable* signalable);
}
