// Makes flows of the connections that come in.
#include "in/in.h"
#include "ins/tls/ins_tls_channel_listener.h"
#include "inws/inws.h"
#include "sipbn/word/sipbn_transport.h"
#include "siptp/registry/siptp_registry.h"

// After so many connections of one listener, the other processes of the worker get their turn.
constexpr int connectionsPerRun = 64;

// Hands on the proposals that wait, up to the limit of a run.
template <class Listener, class Proposal>
static void takeProposals(Listener* listener, New<Proposal> (*listen)(Listener*), auto handle) {
    for (int count = 0; count < connectionsPerRun; ++count) {
        Ref<Proposal> proposal = listen(listener);
        if (!proposal) return;
        handle(proposal);
    }
}

// Each alert comes at once when proposals are left. The error of a listener wakes the component, which configures us
// anew and so has the listener asked again.
void SiptpComponentFlows::acceptConnections() {
    Listeners now;
    {
        pb::Guard guard(monitor);
        now = listeners;
    }
    if (InTcpChannelListener* listener = now.tcp; listener && !inTcpChannelListenerError(listener)) {
        takeProposals(listener, inTcpChannelListenerListen, [this](InTcpChannelProposal* proposal) {
            if (Ref<InTcpChannel> channel = inTcpChannelProposalAccept(proposal))
                admit(SIPBN_TRANSPORT_TCP, Ref(inTcpChannelRemoteAddress(channel)), siptp::connectionOn(channel));
        });
        inTcpChannelListenerListenAddAlertable(listener, alertable);
    }
    if (InsTlsChannelListener* listener = now.tls; listener && !insTlsChannelListenerError(listener)) {
        takeProposals(listener, insTlsChannelListenerListen, [this](InsTlsChannelProposal* proposal) {
            if (Ref<InsTlsChannel> channel = insTlsChannelProposalAccept(proposal, nullptr))
                admit(SIPBN_TRANSPORT_TLS, Ref(insTlsChannelRemoteAddress(channel)), siptp::connectionOn(channel));
        });
        insTlsChannelListenerListenAddAlertable(listener, alertable);
    }
    if (InwsChannelListener* listener = now.inws) {
        takeProposals(listener, inwsChannelListenerListen, [this](InwsChannelProposal* proposal) { answer(proposal); });
        inwsChannelListenerListenAddAlertable(listener, alertable);
    }
}

static Ref<SiptpAddress> addressOf(int64_t transport, InTcpAddress* remote) {
    return siptpAddressCreate(transport, Ref(inTcpAddressAddress(remote)), inTcpAddressPort(remote));
}

// A connection that gets no flow is closed by being released.
void SiptpComponentFlows::admit(int64_t transport, InTcpAddress* remote,
                                std::unique_ptr<siptp::Connection> connection) {
    Ref<SiptpAddress> address = addressOf(transport, remote);
    pb::Guard guard(monitor);
    if (const char* objection = objectionToNewPeer()) return traceDropped(objection, "connection", address);
    if (!tryMakeRoom())
        return traceDropped("siptp___ComponentFlowsTryPrepareRegisterFlow(): false", "connection", address);
    add(Ref(siptp::createConnectionFlow(setupFor(address, SIPTP_FLOW_TYPE_INCOMING, nullptr), std::move(connection))));
}

static Ref<PbString> sipAmong(PbVector* subprotocols) {
    for (PbString* subprotocol : pb::elements<PbString>(subprotocols))
        if (pb::text(subprotocol) == "sip") return subprotocol;
    return {};
}

// Null when there is none.
static const char* objectionToWebSocket(const siptp::Configuration& configuration, bool isSecure, InTcpAddress* remote,
                                        PbVector* subprotocols) {
    if (!isSecure && configuration.hasAnyFlag(SIPTP_FLAG_DISABLE_WS)) return "SIPTP_FLAG_DISABLE_WS";
    if (isSecure && configuration.hasAnyFlag(SIPTP_FLAG_DISABLE_WSS)) return "SIPTP_FLAG_DISABLE_WSS";
    if (configuration.inFilter && !inFilterCheckTcpAddress(configuration.inFilter, remote))
        return "inFilterCheck(): false";
    if (pbVectorLength(subprotocols) > 0 && !sipAmong(subprotocols))
        return isSecure ? "wss, subprotocol 'sip' not supported" : "ws, subprotocol 'sip' not supported";
    return nullptr;
}

// A client that offers no subprotocol is answered without one, as RFC 6455 demands, and spoken to in SIP all the same.
void SiptpComponentFlows::answer(InwsChannelProposal* proposal) {
    Ref<InwsChannelState> state = inwsChannelProposalState(proposal);
    Ref<InwsParameters> parameters = inwsChannelStateParameters(state);
    Ref<PbVector> subprotocols = inwsParametersSubprotocolsVector(parameters);
    Ref<InTcpAddress> remote = inwsChannelStateRemoteAddress(state);
    bool isSecure = inwsParametersProtocol(parameters) == INWS_PROTOCOL_WSS;
    int64_t transport = isSecure ? SIPBN_TRANSPORT_WSS : SIPBN_TRANSPORT_WS;

    const char* objection = nullptr;
    {
        pb::Guard guard(monitor);
        objection = objectionToWebSocket(configuration, isSecure, remote, subprotocols);
    }
    if (objection) {
        traceDropped(objection, "connection", addressOf(transport, remote));
        inwsChannelProposalDiscard(proposal, INWS_CLOSE_STATUS_PROTOCOL_ERROR);
    } else if (Ref<InwsChannel> channel = inwsChannelProposalAccept(proposal, sipAmong(subprotocols))) {
        admit(transport, remote, siptp::connectionOn(channel));
    }
}
