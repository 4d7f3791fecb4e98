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
    Ref<PbString> text = nextHopIri(request, flags);
    if (!text) return fail("[siptp___LocateRequestImpCreate()] sipsnHeaderRouteTryDecodeRouteAt(): null");
    if (optionalTrace) tr::line(optionalTrace, "[siptp___LocateRequestImpCreate()] effectiveIri: %s", text);
    Ref<SipbnSipIri> iri = sipbn___SipIriTryDecodeWithoutUser(text);
    if (!iri) return fail("[siptp___LocateRequestImpCreate()] sipbnSipIriTryDecode(): null");

    Ref<PbString> host = sipbnSipIriHasMaddrParameter(iri) ? sipbnSipIriMaddrParameter(iri) : sipbnSipIriHost(iri);
    HostQuestion question = {host, sipbnSipIriPort(iri), sipbnSipIriTransportParameter(iri), flags};
    if (sipbnSipIriScheme(iri) == SIPBN_SCHEME_SIPS) {
        question.flags |= SIPTP_LOCATE_FLAG_SECURE;
        if (question.transport == SIPBN_TRANSPORT_TCP) question.transport = SIPBN_TRANSPORT_TLS;  // RFC 3261, 26.2.2
        if (question.transport != SIPBN_TRANSPORT_INVALID && !sipbnTransportIsSecure(question.transport))
            question.host = nullptr;
    }
    return question;
}

HostQuestion senderOf(SipsnMessage* response, const TopVia& via) {
    return {.host = pb::string(via.view.host),
            .port = via.port(),
            .transport = via.transport,
            .flags = SIPTP_LOCATE_FLAG_DISABLE_SRV,
            .asker = via.received(),
            .answerSize = pbBufferLength(Ref(sipsnMessageEncode(response)))};
}
}  // namespace siptp
