/*
 * Turns the addresses of the open ports into one SIP IRI, in steps that can pause between runs of
 * the component. advance() waits for the mappings, picks a socket or else the WebSocket stack,
 * waits for a name if one must be looked up, and encodes the outcome. The progress lies in isDone,
 * choice and lookup, which restart() clears together; after a result, advance() yields nothing
 * until then.
 */
#include "siptp/component/siptp_own_iri.h"
#include "in/endpoint/in_tcp_address.h"
#include "inws/inws.h"
#include "sipbn/iri/sipbn_sip_iri.h"

namespace siptp {
bool changesOwnIri(SiptpOptions* before, SiptpOptions* after) {
    constexpr int64_t shaping = SIPTP_FLAG_IRI_SIPS | SIPTP_FLAG_IRI_ADDRESS | SIPTP_FLAG_IRI_PORT |
                                SIPTP_FLAG_IRI_OMIT_MADDR | SIPTP_FLAG_DISABLE_WS;
    // The exclusive or leaves the bits that differ, and the mask keeps those that count here. The
    // flags that disable UDP, TCP or TLS are left out, because opening or closing a port restarts
    // the work anyway.
    if ((siptpOptionsFlags(before) ^ siptpOptionsFlags(after)) & shaping) return true;
    return (Ref(siptpOptionsOverrideHost(before)) <=> Ref(siptpOptionsOverrideHost(after))) != 0;
}

void OwnIri::restart() {
    isDone = false;
    // If the choice stayed, advance() would skip choose() and describe the former port once more.
    choice.reset();
    lookup.reset();
}

std::optional<OwnIri::Choice> OwnIri::chooseSocket(const Inputs& inputs) {
    auto choiceOf = [&](const PortState& state, int64_t transport) {
        // The default port is left out unless the options ask for it. UDP mapped to 5060 gives -1,
        // while 5070 is shown.
        bool showsPort = state.mappedPort != sipbnTransportDefaultPort(transport) ||
                         inputs.configuration.hasAnyFlag(SIPTP_FLAG_IRI_PORT);
        return Choice{OwnName(state.mappedAddress), showsPort ? state.mappedPort : -1, transport};
    };
    const PortState& udp = inputs.ports.udp.state;
    const PortState& tcp = inputs.ports.tcp.state;
    const PortState& tls = inputs.ports.tls.state;

    if (udp.mappedAddress) {
        Choice chosen = choiceOf(udp, SIPBN_TRANSPORT_UDP);
        // One address and port for both transports needs no transport parameter, so peers may use
        // either. An unmapped TCP port has a null address and can't match.
        bool isTcpThereToo = (udp.mappedAddress <=> tcp.mappedAddress) == 0 && udp.mappedPort == tcp.mappedPort;
        if (isTcpThereToo) chosen.transport = SIPBN_TRANSPORT_INVALID;
        return chosen;
    }
    if (tcp.mappedAddress) return choiceOf(tcp, SIPBN_TRANSPORT_TCP);
    if (tls.mappedAddress) return choiceOf(tls, SIPBN_TRANSPORT_TLS);
    return std::nullopt;
}

std::optional<OwnIri::Choice> OwnIri::chooseWebSocket(const Inputs& inputs) {
    InwsStackState* state = inputs.optionalInwsState;
    if (!state || inputs.configuration.hasAnyFlag(SIPTP_FLAG_DISABLE_WS)) return std::nullopt;

    auto choiceOf = [&](InTcpAddress* address, Ref<PbString> host, int64_t transport) {
        if (inputs.configuration.hasAnyFlag(SIPTP_FLAG_IRI_ADDRESS)) host = nullptr;
        // The port is given even if it is the default one, unlike with the sockets above.
        return Choice{OwnName(Ref(inTcpAddressAddress(address)), host), inTcpAddressPort(address), transport};
    };
    if (Ref<InTcpAddress> address = inwsStackStateWsAddress(state))
        return choiceOf(address, inwsStackStateWsHost(state), SIPBN_TRANSPORT_WS);
    if (Ref<InTcpAddress> address = inwsStackStateWssAddress(state))
        return choiceOf(address, inwsStackStateWssHost(state), SIPBN_TRANSPORT_WSS);
    return std::nullopt;
}

void OwnIri::choose(const Inputs& inputs) {
    const Configuration& configuration = inputs.configuration;
    choice = chooseSocket(inputs);
    if (!choice) {
        // The host comes with the state of the stack, so this path needs no look-up.
        choice = chooseWebSocket(inputs);
        return;
    }
    if (configuration.hasAnyFlag(SIPTP_FLAG_IRI_ADDRESS)) return;
    choice->name.name = siptpOptionsOverrideHost(configuration.options);
    // A host from the options takes precedence and spares the look-up. The mapped address stays in
    // the name next to it, and is part of the result.
    if (!choice->name.name) lookup.emplace(configuration.inStack, choice->name.address, trace);
}

OwnIri::Result OwnIri::describe(const Choice& chosen, SiptpOptions* opt) {
    bool hasTransport = chosen.transport != SIPBN_TRANSPORT_INVALID;
    // The scheme is sips only if the transport is named and secure and the flag is set: TLS with
    // the flag gives sips, UDP with it still sip.
    bool isSips =
        hasTransport && sipbnTransportIsSecure(chosen.transport) && siptpOptionsFlags(opt) & SIPTP_FLAG_IRI_SIPS;
    Ref<SipbnSipIri> iri = sipbnSipIriCreate(isSips ? SIPBN_SCHEME_SIPS : SIPBN_SCHEME_SIP, chosen.name.host());
    if (chosen.port != -1) sipbnSipIriSetPort(&iri, chosen.port);
    if (hasTransport) sipbnSipIriSetTransportParameter(&iri, chosen.transport);
    if (Ref<PbString> maddr = chosen.name.maddr(opt)) sipbnSipIriSetMaddrParameter(&iri, maddr);
    return {sipbnSipIriEncode(iri), chosen.name.address};
}

std::optional<OwnIri::Result> OwnIri::advance(const Inputs& inputs) {
    if (isDone) return std::nullopt;
    if (!choice) {
        const Ports& ports = inputs.ports;
        // All three must be settled. There is one result per restart, so choosing TLS while UDP is
        // still being mapped would stand, although UDP comes first.
        if (ports.udp.state.isBeingMapped() || ports.tcp.state.isBeingMapped() || ports.tls.state.isBeingMapped())
            return std::nullopt;
        choose(inputs);
    }
    if (lookup) {
        std::optional<OwnName> name = lookup->advance({
            signalable,
            trace,
            "[siptp___ComponentImpProcessSelfStateResolveDomainNames()] inDnsQueryDomainNamesError(): true",
            "[siptp___ComponentImpProcessSelfStateResolveAddresses()] inDnsQueryAddressesError(): true",
        });
        if (!name) {
            // The look-up is kept, and the next call goes on with it.
            lookup->wakeWhenDue(signalable);
            return std::nullopt;
        }
        choice->name = *name;
        inputs.flowNames.remember(inputs.configuration.inStack, *name);
        lookup.reset();
    }
    // Set even if nothing could be chosen. The result then holds two nulls, and later runs don't
    // search again until something changes.
    isDone = true;
    return choice ? describe(*choice, inputs.configuration.options) : Result{};
}
}  // namespace siptp
