// Makes flows of the connections that come in.
#include "in/in.h"
#include "ins/tls/ins_tls_channel_listener.h"
#include "inws/inws.h"
#include "sipbn/word/sipbn_transport.h"
#include "siptp/registry/siptp_registry.h"

// After so many connections of one listener, the other processes of the worker get their turn.
constexpr int connectionsPerRun = 64;

// A proposal that waits for its worker holds a socket, but does not count against the limit on flows yet. When so many
// wait, the registry accepts further ones itself.
constexpr int64_t mostProposalsAway = 64;

// Hands on the proposals that wait, up to the limit of a run and to the number of places.
template <class Listener, class Proposal>
static void takeProposals(Listener* listener, New<Proposal> (*listen)(Listener*), int64_t& places, auto handle) {
    for (int count = 0; count < connectionsPerRun && places > 0; ++count, --places) {
        Ref<Proposal> proposal = listen(listener);
        if (!proposal) return;
        handle(static_cast<Proposal*>(proposal));
    }
}

// The worker that will serve the flow also makes its objects, watches its socket and does its handshake.
template <class Proposal> void SiptpComponentFlows::acceptOnItsWorker(Proposal* proposal) {
    int64_t worker = siptp::nextWorker(context->takerWorker);
    if (proposalsAway >= mostProposalsAway) return accept(proposal, worker);

    ++proposalsAway;
    siptp::runOn(worker, [flows = Ref(this), proposal = Ref(proposal), worker] {
        pb::SameWorker sameWorker;
        flows->accept(proposal, worker);
        --flows->proposalsAway;
    });
}

void SiptpComponentFlows::accept(InTcpChannelProposal* proposal, int64_t worker) {
    if (Ref<InTcpChannel> channel = inTcpChannelProposalAccept(proposal))
        admit(SIPBN_TRANSPORT_TCP, Ref(inTcpChannelRemoteAddress(channel)), siptp::connectionOn(channel), worker);
}

void SiptpComponentFlows::accept(InsTlsChannelProposal* proposal, int64_t worker) {
    if (Ref<InsTlsChannel> channel = insTlsChannelProposalAccept(proposal, nullptr))
        admit(SIPBN_TRANSPORT_TLS, Ref(insTlsChannelRemoteAddress(channel)), siptp::connectionOn(channel), worker);
}

// Each alert comes at once when proposals are left. The error of a listener wakes the component, which configures us
// anew and so has the listener asked again.
void SiptpComponentFlows::acceptConnections() {
    constexpr int64_t timeUntilNextLook = 100;
    Listeners now;
    int64_t places;
    {
        pb::Guard guard(monitor);
        now = listeners;
        places = placesForNewcomers();
    }
    if (places <= 0) return pbTimerSchedule(processTimer, timeUntilNextLook);
    auto handOn = [this](auto* proposal) { acceptOnItsWorker(proposal); };
    if (InTcpChannelListener* listener = now.tcp; listener && !inTcpChannelListenerError(listener)) {
        takeProposals(listener, inTcpChannelListenerListen, places, handOn);
        inTcpChannelListenerListenAddAlertable(listener, alertable);
    }
    if (InsTlsChannelListener* listener = now.tls; listener && !insTlsChannelListenerError(listener)) {
        takeProposals(listener, insTlsChannelListenerListen, places, handOn);
        insTlsChannelListenerListenAddAlertable(listener, alertable);
    }
    if (InwsChannelListener* listener = now.inws) {
        takeProposals(listener, inwsChannelListenerListen, places,
                      [this](InwsChannelProposal* proposal) { answer(proposal); });
        inwsChannelListenerListenAddAlertable(listener, alertable);
    }
}

static Ref<SiptpAddress> addressOf(int64_t transport, InTcpAddress* remote) {
    return siptpAddressCreate(transport, Ref(inTcpAddressAddress(remote)), inTcpAddressPort(remote));
}

// A connection that gets no flow is closed by being released.
void SiptpComponentFlows::admit(int64_t transport, InTcpAddress* remote, std::unique_ptr<siptp::Connection> connection,
                                int64_t worker) {
    Ref<SiptpAddress> address = addressOf(transport, remote);
    pb::Guard guard(monitor);
    if (const char* objection = objectionToNewPeer()) return context->traceDropped(objection, "connection", address);
    InEndpoint newcomer = siptp::endpointOf(address);
    if (!tryMakeRoomForConnection(&newcomer))
        return context->traceDropped("siptp___ComponentFlowsTryPrepareRegisterFlow(): false", "connection", address);
    siptp::FlowSetup setup = {address, SIPTP_FLOW_TYPE_INCOMING, configuration.options, context, nullptr, worker};
    add(Ref(siptp::createConnectionFlow(setup, std::move(connection))));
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
        context->traceDropped(objection, "connection", addressOf(transport, remote));
        inwsChannelProposalDiscard(proposal, INWS_CLOSE_STATUS_PROTOCOL_ERROR);
    } else if (Ref<InwsChannel> channel = inwsChannelProposalAccept(proposal, sipAmong(subprotocols))) {
        admit(transport, remote, siptp::connectionOn(channel), siptp::nextWorker(context->takerWorker));
    }
}
