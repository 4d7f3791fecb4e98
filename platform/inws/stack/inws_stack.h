// A WebSocket stack: the configured object "INWS_STACK", on which connections are made and accepted. It listens for ws
// while its network stack has an address, and for wss while it has a TLS stack as well. A port is opened anew when the
// address or the options change, and every 5 s after a failure. Connections outlive the port and the stack. Up to 5,000
// that came in may wait for their handshake and their listener, but no more than a quarter of the process's
// descriptors. inws_lobby.h tells who gives way to further ones.
//
// Any thread may call. A null argument ends the process unless it is called optional.
#pragma once
#include "inws/stack/inws_stack_options.h"
#include "inws/stack/inws_stack_state.h"

struct InStack;
struct InsStack;
struct InwsLobby;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(InwsStack, inwsStack, inws, INWS_STACK);

// Null options stand for the default ones. Options take effect a moment after the call.
New<InwsStack> inwsStackCreate(InwsStackOptions* optionalOptions, TrAnchor* optionalAnchor);
New<InwsStackOptions> inwsStackOptions(InwsStack* stack);
void inwsStackSetOptions(InwsStack* stack, InwsStackOptions* options);
void inwsStackTraceCompleteAnchor(InwsStack* stack, TrAnchor* anchor);

// Never null, and the same object until something changes.
New<InwsStackState> inwsStackState(InwsStack* stack);

// The signalable is signalled once, when the state is next replaced. So register first, then read the state.
void inwsStackUpdateAddSignalable(InwsStack* stack, PbSignalable* signalable);
void inwsStackUpdateDelSignalable(InwsStack* stack, PbSignalable* signalable);

void inws___StackCsStartup();
void inws___StackCsShutdown();
}

namespace inws {  // for this module only
// The stacks that the options name. Null when there is none.
Ref<InStack> inStackOf(InwsStack* stack);
Ref<InsStack> insStackOf(InwsStack* stack);

InwsLobby* lobbyOf(InwsStack* stack);
}  // namespace inws
