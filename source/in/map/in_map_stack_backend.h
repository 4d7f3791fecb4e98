// The registry of the sorts whose objects can be the back end of a map stack. Any thread may call.
#pragma once
#include "in/map/in_map_stack_peer.h"

extern "C" {
void in___MapStackBackendStartup();
void in___MapStackBackendShutdown();

// Must return a peer. It runs under the registry's lock, so it must not register a sort or release a registration.
using InMapStackBackendCreatePeerFunc = New<InMapStackPeer> (*)(PbObj* userData, PbObj* backendObject);

// Registers a sort for as long as the result is held. A null sort or function, and a sort that is registered already,
// end the process.
PB_TYPE(InMapStackBackend, inMapStackBackend, in, IN_MAP_STACK_BACKEND);
New<InMapStackBackend> inMapStackBackendCreate(PbSort* backendSort, InMapStackBackendCreatePeerFunc createPeerFunc,
                                               PbObj* optionalUserData);

New<InMapStackPeer> in___MapStackBackendTryCreatePeer(PbObj* backendObject);  // null unless its sort is registered
}
