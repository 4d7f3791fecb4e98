// Where a WebSocket stack listens at one moment. It never changes, and any thread may read it. A null state ends the
// process.
#pragma once
#include "pb/base/text/pb_string.h"

struct InTcpAddress;

extern "C" {
PB_TYPE(InwsStackState, inwsStackState, inws, INWS_STACK_STATE);

// The address at which peers reach the port. Null while the stack does not listen for that protocol.
New<InTcpAddress> inwsStackStateWsAddress(InwsStackState* state);
New<InTcpAddress> inwsStackStateWssAddress(InwsStackState* state);

// The configured host, which passes sipsnHostOk. Null when there is none.
New<PbString> inwsStackStateWsHost(InwsStackState* state);
New<PbString> inwsStackStateWssHost(InwsStackState* state);
}

namespace inws {  // for this module only
New<InwsStackState> createStackState(InTcpAddress* optionalWsAddress, InTcpAddress* optionalWssAddress,
                                     PbString* optionalHost);
}
