/*
 * Holds the successive states of a WebSocket connection as separate objects. A connection starts
 * with createChannelState, and each later state is a changed copy of the one before, so a reader
 * who holds an earlier state is not disturbed.
 */
#include "inws/base/inws_channel_state.h"
#include "pb/object/pb_record.h"

struct InwsChannelState : pb::Object<InwsChannelState, inws___sort_INWS_CHANNEL_STATE> {
    Ref<InwsParameters> parameters;
    Ref<InTcpAddress> localAddress;  // a WebSocket stack has no map stack, so this is the mapped address too
    Ref<InTcpAddress> remoteAddress;
    bool isActive = false;
    Ref<PbString> subprotocol;
    bool hasEnded = false;
    bool hasError = false;
};

PB_DEFINE_TYPE(InwsChannelState, inwsChannelState, inws, INWS_CHANNEL_STATE);

New<InwsChannelState> inws::createChannelState(InwsParameters* parameters, InTcpAddress* localAddress,
                                               InTcpAddress* remoteAddress) {
    Ref<InwsChannelState> state = pb::make<InwsChannelState>();
    state->parameters = parameters;
    state->localAddress = localAddress;
    state->remoteAddress = remoteAddress;
    return state;
}

New<InwsChannelState> inws::activeStateAfter(InwsChannelState* earlier, PbString* optionalSubprotocol) {
    // The copy takes over the addresses and parameters by reference, and the earlier state stays
    // as it was.
    Ref<InwsChannelState> state = pb::make<InwsChannelState>(*earlier);
    state->isActive = true;
    state->subprotocol = optionalSubprotocol;
    return state;
}

New<InwsChannelState> inws::endStateAfter(InwsChannelState* earlier, bool isError) {
    // Keeps isActive and the subprotocol, so an ended state still tells whether the handshake had
    // succeeded.
    Ref<InwsChannelState> state = pb::make<InwsChannelState>(*earlier);
    state->hasEnded = true;
    state->hasError = isError;
    return state;
}

// The module's names differ from the fields in places: MappedLocalAddress reads localAddress, and
// End reads hasEnded.
PB_GET(inwsChannelState, state, Parameters, parameters);
PB_GET(inwsChannelState, state, RemoteAddress, remoteAddress);
PB_GET(inwsChannelState, state, MappedLocalAddress, localAddress);
PB_GET(inwsChannelState, state, Active, isActive);
PB_GET(inwsChannelState, state, ActiveSubprotocol, subprotocol);
PB_GET(inwsChannelState, state, End, hasEnded);
PB_GET(inwsChannelState, state, Error, hasError);

int inwsChannelStateMapped(InwsChannelState* state) {
    PB_CHECK( state );
    return state->localAddress != nullptr;
}
