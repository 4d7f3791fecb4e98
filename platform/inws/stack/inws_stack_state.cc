/*
 * Keeps the two listening addresses and the host in one object, which createStackState() fills
 * before handing it out; nothing here writes to it afterwards, so a change means making another
 * object.
 */
#include "inws/stack/inws_stack_state.h"
#include "pb/object/pb_record.h"

struct InwsStackState : pb::Object<InwsStackState, inws___sort_INWS_STACK_STATE> {
    Ref<InTcpAddress> wsAddress;
    Ref<InTcpAddress> wssAddress;
    Ref<PbString> host;

    auto operator<=>(const InwsStackState&) const = default;
};

PB_DEFINE_TYPE(InwsStackState, inwsStackState, inws, INWS_STACK_STATE);

New<InwsStackState> inws::createStackState(InTcpAddress* optionalWsAddress, InTcpAddress* optionalWssAddress,
                                           PbString* optionalHost) {
    Ref<InwsStackState> state = pb::make<InwsStackState>();
    state->wsAddress = optionalWsAddress;
    state->wssAddress = optionalWssAddress;
    state->host = optionalHost;
    return state;
}

PB_GET(inwsStackState, state, WsAddress, wsAddress);
PB_GET(inwsStackState, state, WssAddress, wssAddress);
PB_GET(inwsStackState, state, WsHost, host);
// Both host getters read the same field, so ws and wss report one host.
PB_GET(inwsStackState, state, WssHost, host);
