// Makes static map stacks usable as the back end of a map stack. Any thread may call. A null argument ends the process,
// unless it is optional.
#pragma once
#include "in/map/in_map_stack_peer.h"
#include "in/map_static/in_map_static_stack.h"

extern "C" {
void in___MapStaticStackBackendStartup();
void in___MapStaticStackBackendShutdown();

New<InMapStackPeer> in___MapStaticStackPeerCreate(InMapStaticStack* stack);
}
