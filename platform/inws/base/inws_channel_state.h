// What a WebSocket connection is at one moment. It never changes, and any thread may read it. A null state ends the
// process. Each of the four flags stays true in all later states of the connection.
#pragma once
#include "inws/base/inws_parameters.h"

struct InTcpAddress;

extern "C" {
PB_TYPE(InwsChannelState, inwsChannelState, inws, INWS_CHANNEL_STATE);

// Never null. For a connection that came in, the parameters are what its request says.
New<InwsParameters> inwsChannelStateParameters(InwsChannelState* state);
New<InTcpAddress> inwsChannelStateRemoteAddress(InwsChannelState* state);

// Whether the local address is known as the peer sees it. The address is null until then.
int inwsChannelStateMapped(InwsChannelState* state);
New<InTcpAddress> inwsChannelStateMappedLocalAddress(InwsChannelState* state);

// Whether the handshake has succeeded. The subprotocol is null until then, and when none was agreed on.
int inwsChannelStateActive(InwsChannelState* state);
New<PbString> inwsChannelStateActiveSubprotocol(InwsChannelState* state);

// Error implies End. Messages that came before the end can still be received.
int inwsChannelStateEnd(InwsChannelState* state);
int inwsChannelStateError(InwsChannelState* state);
}

namespace inws {  // for this module only
// The first state of a connection, and those that follow from an earlier one.
New<InwsChannelState> createChannelState(InwsParameters* parameters, InTcpAddress* localAddress,
                                         InTcpAddress* remoteAddress);
New<InwsChannelState> activeStateAfter(InwsChannelState* earlier, PbString* optionalSubprotocol);
New<InwsChannelState> endStateAfter(InwsChannelState* earlier, bool isError);
}  // namespace inws
