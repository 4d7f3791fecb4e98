#include "inws/channel/inws_channel_proposal.h"
#include "inws/connection/inws_connection.h"

struct InwsChannelProposal : pb::Object<InwsChannelProposal, inws___sort_INWS_CHANNEL_PROPOSAL> {
    Ref<InwsConnection> connection;

    explicit InwsChannelProposal(InwsConnection* connection) : connection(connection) {}

    ~InwsChannelProposal() { connection->dropIfProposed(); }
};

PB_DEFINE_TYPE(InwsChannelProposal, inwsChannelProposal, inws, INWS_CHANNEL_PROPOSAL);

New<InwsChannelProposal> inws::createProposal(InwsConnection* connection) {
    return pb::make<InwsChannelProposal>(connection);
}

New<InwsChannelState> inwsChannelProposalState(InwsChannelProposal* prop) {
    PB_CHECK( prop );
    pb::Guard guard(prop->connection->monitor);
    return prop->connection->state;
}

New<InwsChannel> inwsChannelProposalAccept(InwsChannelProposal* prop, PbString* optionalSubprotocol) {
    PB_CHECK( prop );
    return prop->connection->accept(optionalSubprotocol) ? inws::createChannel(prop->connection) : nullptr;
}

static bool mayBeSent(int64_t statusCode) {
    bool isReserved = statusCode >= 1004 && statusCode <= 1006;
    return (statusCode >= 1000 && statusCode <= 1014 && !isReserved) || (statusCode >= 3000 && statusCode <= 4999);
}

void inwsChannelProposalDiscard(InwsChannelProposal* prop, int64_t closeStatusCode) {
    PB_CHECK( prop );
    PB_CHECK( mayBeSent( closeStatusCode ) );
    prop->connection->discard(closeStatusCode);
}
