// A static map stack, the configurable sort IN_MAP_STATIC_STACK: a fixed translation of addresses and ports, as a NAT
// with port forwarding makes it. A map stack names it as its back end. Any thread may call. A null argument ends the
// process, unless it is optional.
#pragma once
#include "in/map_static/in_map_static_options.h"

struct TrAnchor;

extern "C" {
void in___MapStaticStackCsStartup();
void in___MapStaticStackCsShutdown();

PB_TYPE(InMapStaticStack, inMapStaticStack, in, IN_MAP_STATIC_STACK);
New<InMapStaticStack> inMapStaticStackCreate(InMapStaticOptions* options, TrAnchor* optionalAnchor);
void inMapStaticStackTraceCompleteAnchor(InMapStaticStack* stack, TrAnchor* anchor);

// New options signal nothing. They hold for the channels that are created afterwards.
New<InMapStaticOptions> inMapStaticStackOptions(InMapStaticStack* stack);
void inMapStaticStackSetOptions(InMapStaticStack* stack, InMapStaticOptions* options);
}
