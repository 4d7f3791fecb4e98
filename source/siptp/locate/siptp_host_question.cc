#include "siptp/locate/siptp_host_question.h"
#include "sipbn/iri/sipbn_sip_iri.h"
#include "sipsn/sipsn.h"
#include "siptp/location/siptp_locate_flags.h"
#include "siptp/location/siptp_top_via.h"
#include "tr/tr.h"

namespace siptp {
// Null when the first Route is malformed.
static Ref<PbString> nextHopIri(SipsnMessage* request, int64_t flags) {
    Ref<SipsnHeaderRoute> routes;
    if (!(flags & SIPTP_LOCATE_FLAG_STRICT_ROUTING)) routes = sipsnHeaderRouteTryDecodeFromMessage(request);
    if (!routes || sipsnHeaderRouteRoutesLength(routes) == 0) return sipsnMessageRequestIri(request);
    Ref<SipsnRoute> first = sipsnHeaderRouteTryDecodeRouteAt(routes, 0);
    return first ? sipsnRouteIri(first) : nullptr;
}

std::optional<HostQuestion> nextHopOf(SipsnMessage* request, int64_t flags, TrStream* optionalTrace) {
    auto fail = [&](const char* text) {
        if (optionalTrace) tr::fail(optionalTrace, text);
        return std::nullopt;
    };
    if (optionalTrace)
        tr::line(optionalTrace, "[siptp___LocateRequestImpCreate()] flags: %~s", siptpLocateFlagsToString(flags));
    Ref<PbString> text = nextHopIri(request, flags);
    if (!text) return fail("[siptp___LocateRequestImpCreate()] sipsnHeaderRouteTryDecodeRouteAt(): null");
    if (optionalTrace) tr::line(optionalTrace, "[siptp___LocateRequestImpCreate()] effectiveIri: %s", text);
    Ref<SipbnSipIri> iri = sipbn___SipIriTryDecodeWithoutUser(text);
    if (!iri) return fail("[siptp___LocateRequestImpCreate()] sipbnSipIriTryDecode(): null");

    Ref<PbString> host = sipbnSipIriHasMaddrParameter(iri) ? sipbnSipIriMaddrParameter(iri) : sipbnSipIriHost(iri);
    HostQuestion question = {host, sipbnSipIriPort(iri), sipbnSipIriTransportParameter(iri), flags};
    question.errorText = "[siptp___LocateRequestImpStateLocate()] siptpLocateHostError(): true";
    if (sipbnSipIriScheme(iri) == SIPBN_SCHEME_SIPS) {
        if (optionalTrace)
            tr::line(optionalTrace,
                     "[siptp___LocateRequestImpCreate()] sipbnSipIriScheme(): SIPBN_SCHEME_SIPS, secure: true");
        question.flags |= SIPTP_LOCATE_FLAG_SECURE;
        if (question.transport == SIPBN_TRANSPORT_TCP) question.transport = SIPBN_TRANSPORT_TLS;  // RFC 3261, 26.2.2
        if (question.transport != SIPBN_TRANSPORT_INVALID && !sipbnTransportIsSecure(question.transport))
            question.host = nullptr;
    }
    if (optionalTrace) tr::line(optionalTrace, "[siptp___LocateRequestImpCreate()] host: %s", host);
    return question;
}

static void traceTopVia(const TopVia& via, TrStream* trace) {
    switch (via.fault) {
        case TopVia::Fault::NoHeader:
            return tr::fail(trace, "[siptp___LocateResponseImpCreate()] sipsnHeaderViaTryDecodeFromMessage(): null");
        case TopVia::Fault::NoEntry:
            return tr::fail(trace, "[siptp___LocateResponseImpCreate()] sipsnHeaderViaViasLength(): 0");
        case TopVia::Fault::Malformed:
            return tr::fail(trace, "[siptp___LocateResponseImpCreate()] sipsnHeaderViaDecodeViaAt(): null");
        case TopVia::Fault::None: break;
    }
    tr::line(trace, "[siptp___LocateResponseImpCreate()] transport: %~s", pb::string(via.view.transport));
    if (via.transport == SIPBN_TRANSPORT_INVALID)
        return tr::fail(trace,
                        "[siptp___LocateResponseImpCreate()] sipbnTransportTryDecode(): SIPBN_TRANSPORT_INVALID");

    Ref<InAddress> received;
    if (via.view.receivedLength > 0) received = via.received().address();
    Ref<PbString> maddr;
    if (!via.view.maddr.empty()) maddr = pb::string(via.view.maddr);
    tr::line(trace, "[siptp___LocateResponseImpCreate()] host: %~s", pb::string(via.view.host));
    tr::line(trace, "[siptp___LocateResponseImpCreate()] received: %o", received);
    tr::line(trace, "[siptp___LocateResponseImpCreate()] maddr: %s", maddr);
    tr::line(trace, "[siptp___LocateResponseImpCreate()] rport: %i", via.view.rport);
}

std::optional<HostQuestion> senderOf(SipsnMessage* response, const TopVia& via, TrStream* optionalTrace) {
    if (optionalTrace) traceTopVia(via, optionalTrace);
    if (via.transport == SIPBN_TRANSPORT_INVALID) return std::nullopt;
    return HostQuestion{.host = pb::string(via.view.host),
                        .port = via.port(),
                        .transport = via.transport,
                        .flags = SIPTP_LOCATE_FLAG_DISABLE_SRV,
                        .asker = via.received(),
                        .answerSize = pbBufferLength(Ref(sipsnMessageEncode(response))),
                        .errorText = "[siptp___LocateResponseImpStateLocate()] siptpLocateHostError(): true"};
}
}  // namespace siptp
