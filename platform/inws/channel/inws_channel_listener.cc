#include "inws/channel/inws_channel_listener.h"
#include "inws/connection/inws_connection.h"
#include "pb/object/pb_record.h"

struct InwsChannelListener : pb::Object<InwsChannelListener, inws___sort_INWS_CHANNEL_LISTENER> {
    Ref<InwsStack> stack;

    explicit InwsChannelListener(InwsStack* stack) : stack(stack) {}

    ~InwsChannelListener() {
        for (const auto& [ticket, connection] : inws::lobbyOf(stack)->detachListener())
            connection->refuseAsUnavailable();
    }
};

PB_DEFINE_TYPE(InwsChannelListener, inwsChannelListener, inws, INWS_CHANNEL_LISTENER);

// A listener has nothing of its own to trace, so the anchor leads to the stack.
New<InwsChannelListener> inwsChannelListenerTryCreate(InwsStack* stack, TrAnchor* optionalAnchor) {
    if (!inws::lobbyOf(stack)->tryAttachListener()) return nullptr;
    inwsStackTraceCompleteAnchor(stack, optionalAnchor);
    return pb::make<InwsChannelListener>(stack);
}

PB_GET(inwsChannelListener, lsn, Stack, stack);

static InwsLobby* lobbyOf(InwsChannelListener* lsn) {
    PB_CHECK( lsn );
    return inws::lobbyOf(lsn->stack);
}

void inws___ChannelListenerSetFilter(InwsChannelListener* lsn, InFilter* optionalFilter) {
    lobbyOf(lsn)->setFilter(optionalFilter);
}

New<InwsChannelProposal> inwsChannelListenerListen(InwsChannelListener* lsn) {
    Ref<InwsConnection> connection = lobbyOf(lsn)->takeProposal();
    return connection ? inws::createProposal(connection) : nullptr;
}

void inwsChannelListenerListenAddAlertable(InwsChannelListener* lsn, PbAlertable* alertable) {
    pbAlertAddAlertable(lobbyOf(lsn)->proposalAlert, alertable);
}

void inwsChannelListenerListenDelAlertable(InwsChannelListener* lsn, PbAlertable* alertable) {
    pbAlertDelAlertable(lobbyOf(lsn)->proposalAlert, alertable);
}
