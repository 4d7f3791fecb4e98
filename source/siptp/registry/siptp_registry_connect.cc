// Opens a flow to a location.
#include "in/in.h"
#include "ins/base/ins_policy.h"
#include "ins/tls/ins_tls_channel.h"
#include "inws/inws.h"
#include "sipbn/word/sipbn_transport.h"
#include "siptp/location/siptp_location.h"
#include "siptp/registry/siptp_registry.h"
#include "tr/tr.h"

namespace {
// One attempt to begin a connection. Each function returns null after telling the trace why.
struct Attempt {
    const siptp::Configuration& configuration;
    SiptpLocation* location;
    Ref<InTcpAddress> remote;
    TrStream* trace;

    std::unique_ptr<siptp::Connection> fail(const char* text) const {
        tr::fail(trace, text);
        return nullptr;
    }

    std::unique_ptr<siptp::Connection> connect(int64_t transport) const {
        switch (transport) {
            case SIPBN_TRANSPORT_TCP: return connectTcp();
            case SIPBN_TRANSPORT_TLS: return connectTls();
            case SIPBN_TRANSPORT_WS: return connectWebSocket(INWS_PROTOCOL_WS);
            case SIPBN_TRANSPORT_WSS: return connectWebSocket(INWS_PROTOCOL_WSS);
            default: return fail("Transport not implemented");
        }
    }

    std::unique_ptr<siptp::Connection> connectTcp() const {
        Ref<InTcpChannel> channel = inTcpChannelTryCreate(
            configuration.inStack, configuration.inQosStack, configuration.inMapStack, configuration.inFilter,
            IN_TCP_PORT_INVALID, remote, IN_TCP_FLAG_NO_DELAY, tr::anchor(trace, TR_ANCHOR_USES));
        return channel ? siptp::connectionOn(channel) : fail("inTcpChannelTryCreate(): null");
    }

    // Null when the location asks for nothing.
    Ref<InsPolicy> policy() const {
        Ref<PbString> host = siptpLocationHost(location);
        Ref<CryX509Sans> sans = siptpLocationSans(location);
        if (!host && !sans) return {};
        Ref<InsPolicy> policy = insPolicyCreate();
        if (host && inDnsIdnaDomainNameOk(host)) insPolicySetSniServerName(&policy, host);
        if (sans) insPolicySetAcceptableSans(&policy, sans);
        return policy;
    }

    std::unique_ptr<siptp::Connection> connectTls() const {
        if (!configuration.insStack) return fail("insStack: null");
        Ref<InsTlsChannel> channel =
            insTlsChannelTryCreate(configuration.insStack, policy(), configuration.inStack, configuration.inQosStack,
                                   configuration.inMapStack, configuration.inFilter, IN_TCP_PORT_INVALID, remote,
                                   IN_TCP_FLAG_NO_DELAY, tr::anchor(trace, TR_ANCHOR_USES));
        return channel ? siptp::connectionOn(channel) : fail("insTlsChannelTryCreate(): null");
    }

    Ref<InwsParameters> parameters(int64_t protocol) const {
        Ref<PbString> host = siptpLocationHost(location);
        if (!host) host = inAddressToHost(Ref(inTcpAddressAddress(remote)));
        Ref<InwsParameters> parameters = inwsParametersCreate(protocol, host, inTcpAddressPort(remote));
        inwsParametersAppendSubprotocolCstr(&parameters, "sip", -1);
        if (Ref<PbString> path = siptpLocationInwsPath(location)) inwsParametersSetPath(&parameters, path);
        if (Ref<PbString> query = siptpLocationInwsQuery(location)) inwsParametersSetQuery(&parameters, query);
        if (Ref<CryX509Sans> sans = siptpLocationSans(location)) inwsParametersSetSans(&parameters, sans);
        return parameters;
    }

    std::unique_ptr<siptp::Connection> connectWebSocket(int64_t protocol) const {
        if (!configuration.inwsStack) return fail("inwsStack: null");
        Ref<InwsChannel> channel = inwsChannelTryCreate(configuration.inwsStack, parameters(protocol), remote,
                                                        tr::anchor(trace, TR_ANCHOR_USES));
        return channel ? siptp::connectionOn(channel) : fail("inwsChannelTryCreate(): null");
    }
};
}  // namespace

// The caller adds the flow to the table.
Ref<SiptpFlow> SiptpComponentFlows::tryOpenFlow(SiptpLocation* location, const siptp::FlowPurpose& purpose,
                                                TrAnchor* optionalAnchor) {
    Ref<TrStream> attemptTrace = tr::stream("siptp___ComponentFlowsTryCreateFlow()", optionalAnchor);
    tr::set(attemptTrace, "siptpLocation", siptpLocationStore(location));
    if (!configuration.inStack) {
        tr::fail(attemptTrace, "inStack: null");
        return {};
    }

    Ref<SiptpAddress> remote = siptpLocationAddress(location);
    int64_t transport = siptpAddressTransport(remote);
    if (transport == SIPBN_TRANSPORT_UDP) {
        if (table.currentUdpPort()) return createUdpFlow(remote, tr::anchor(attemptTrace, TR_ANCHOR_USES));
        tr::fail(attemptTrace, "inUdpChannel: null");
        return {};
    }

    Ref<InTcpAddress> tcpAddress = inTcpAddressCreate(Ref(siptpAddressInAddress(remote)), siptpAddressPort(remote));
    if (purpose.isHurried() && in___StackTcpIsBlacklistedForHurried(configuration.inStack, tcpAddress)) {
        tr::fail(attemptTrace, "in___StackTcpIsBlacklistedForHurried(): true");
        return {};
    }
    std::unique_ptr<siptp::Connection> connection =
        Attempt{configuration, location, tcpAddress, attemptTrace}.connect(transport);
    if (!connection) return {};
    Ref<TrAnchor> anchor = tr::anchor(attemptTrace, TR_ANCHOR_USES);
    Ref<SiptpFlow> flow =
        siptp::createConnectionFlow(setupFor(remote, SIPTP_FLOW_TYPE_OUTGOING, anchor), std::move(connection));
    flow->imp->timeToOpen = purpose.timeToOpen;
    return flow;
}
