// A connection that came in and whose request waits for its answer. Any thread may call. A proposal that is released
// unanswered closes the connection, and so does one that is still unanswered 10 s after it connected. A null proposal
// ends the process.
#pragma once
#include "inws/channel/inws_channel.h"

constexpr int64_t INWS_CLOSE_STATUS_PROTOCOL_ERROR = 1002;

extern "C" {
PB_TYPE(InwsChannelProposal, inwsChannelProposal, inws, INWS_CHANNEL_PROPOSAL);

// Its parameters tell which subprotocols the client offers.
New<InwsChannelState> inwsChannelProposalState(InwsChannelProposal* prop);

// Completes the handshake. Null when the proposal was answered before, or its connection has ended. A subprotocol that
// the client did not offer counts as none, since a client must refuse an answer that names one.
New<InwsChannel> inwsChannelProposalAccept(InwsChannelProposal* prop, PbString* optionalSubprotocol);

// Completes the handshake without a subprotocol and closes with the status code, which must be one that RFC 6455 allows
// in a Close frame. Nothing happens when the proposal was answered before.
void inwsChannelProposalDiscard(InwsChannelProposal* prop, int64_t closeStatusCode);
}

namespace inws {  // for this module only
New<InwsChannelProposal> createProposal(InwsConnection* connection);
}
