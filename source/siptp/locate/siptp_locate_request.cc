// siptp_locator.h tells what the monitor guards.
#include "siptp/locate/siptp_locate_request.h"
#include "pb/base/value/pb_vector.h"
#include "sipbn/iri/sipbn_sip_iri.h"
#include "sipsn/sipsn.h"
#include "siptp/locate/siptp_locate_host.h"
#include "siptp/locate/siptp_locator.h"
#include "tr/tr.h"

static void runLocator(PbObj* argument);

struct SiptpLocateRequestImp : pb::Object<SiptpLocateRequestImp, siptp___sort_SIPTP___LOCATE_REQUEST_IMP> {
    siptp::Locator locator;
    const Ref<SipsnMessage> request;
    const int64_t flags;
    Ref<SiptpLocateHost> hostLocator;

    SiptpLocateRequestImp(SiptpComponent* comp, SipsnMessage* request, int64_t flags, TrAnchor* optionalAnchor)
        : locator("SIPTP_LOCATE_REQUEST", comp, optionalAnchor,
                  {runLocator, this, "siptp___LocateRequestImpProcessFunc"}),
          request(request),
          flags(siptpLocateFlagsNormalize(flags)) {}

    // Null when the first Route is malformed.
    Ref<PbString> nextHop() const {
        Ref<SipsnHeaderRoute> routes;
        if (!(flags & SIPTP_LOCATE_FLAG_STRICT_ROUTING)) routes = sipsnHeaderRouteTryDecodeFromMessage(request);
        if (!routes || sipsnHeaderRouteRoutesLength(routes) == 0) return sipsnMessageRequestIri(request);
        Ref<SipsnRoute> first = sipsnHeaderRouteTryDecodeRouteAt(routes, 0);
        return first ? sipsnRouteIri(first) : nullptr;
    }

    void start() PB_REQUIRES(locator.monitor) {
        TrStream* trace = locator.trace;
        if (trSystemAcceptsMessages())
            tr::line(trace, "[siptp___LocateRequestImpCreate()] flags: %~s", siptpLocateFlagsToString(flags));
        Ref<PbString> hop = nextHop();
        if (!hop) return locator.fail("[siptp___LocateRequestImpCreate()] sipsnHeaderRouteTryDecodeRouteAt(): null");
        tr::line(trace, "[siptp___LocateRequestImpCreate()] effectiveIri: %s", hop);
        Ref<SipbnSipIri> iri = sipbn___SipIriTryDecodeWithoutUser(hop);
        if (!iri) return locator.fail("[siptp___LocateRequestImpCreate()] sipbnSipIriTryDecode(): null");

        int64_t hostFlags = flags;
        int64_t transport = sipbnSipIriTransportParameter(iri);
        if (sipbnSipIriScheme(iri) == SIPBN_SCHEME_SIPS) {
            tr::line(trace, "[siptp___LocateRequestImpCreate()] sipbnSipIriScheme(): SIPBN_SCHEME_SIPS, secure: true");
            hostFlags |= SIPTP_LOCATE_FLAG_SECURE;
            if (transport == SIPBN_TRANSPORT_TCP) transport = SIPBN_TRANSPORT_TLS;  // RFC 3261, 26.2.2
            if (transport != SIPBN_TRANSPORT_INVALID && !sipbnTransportIsSecure(transport))
                return locator.succeed(Ref(pbVectorCreate()));
        }
        Ref<PbString> host = sipbnSipIriHasMaddrParameter(iri) ? sipbnSipIriMaddrParameter(iri) : sipbnSipIriHost(iri);
        tr::line(trace, "[siptp___LocateRequestImpCreate()] host: %s", host);
        hostLocator = siptpLocateHostCreate(locator.component, host, sipbnSipIriPort(iri), transport, hostFlags,
                                            tr::anchor(trace, TR_ANCHOR_USES, "siptpLocateHost"));
        advance();
    }

    void advance() PB_REQUIRES(locator.monitor) {
        if (!locator.hasEnded(hostLocator)) return;
        if (Ref<PbVector> locations = siptpLocateHostLocations(hostLocator)) locator.succeed(locations);
        else locator.fail("[siptp___LocateRequestImpStateLocate()] siptpLocateHostError(): true");
    }
};

PB_DEFINE_TYPE(SiptpLocateRequestImp, siptp___LocateRequestImp, siptp, SIPTP___LOCATE_REQUEST_IMP);

static void runLocator(PbObj* argument) {
    SiptpLocateRequestImp* imp = siptp___LocateRequestImpFrom(argument);
    pb::Guard guard(imp->locator.monitor);
    if (imp->locator.isAtWork()) imp->advance();
}

struct SiptpLocateRequest : pb::Object<SiptpLocateRequest, siptp___sort_SIPTP_LOCATE_REQUEST> {
    const Ref<SiptpLocateRequestImp> imp;

    explicit SiptpLocateRequest(SiptpLocateRequestImp* imp) : imp(imp) {}

    ~SiptpLocateRequest() { imp->locator.halt("[siptp___LocateRequestImpHalt()]"); }
};

PB_DEFINE_TYPE(SiptpLocateRequest, siptpLocateRequest, siptp, SIPTP_LOCATE_REQUEST);

New<SiptpLocateRequest> siptpLocateRequestCreate(SiptpComponent* comp, SipsnMessage* request, int64_t flags,
                                                 TrAnchor* optionalAnchor) {
    PB_CHECK( comp );
    PB_CHECK( sipsnMessageIsRequest( request ) );
    Ref<SiptpLocateRequestImp> imp = pb::make<SiptpLocateRequestImp>(comp, request, flags, optionalAnchor);
    pb::Guard guard(imp->locator.monitor);
    imp->start();
    return pb::make<SiptpLocateRequest>(imp);
}

static SiptpLocateRequestImp* impOf(SiptpLocateRequest* loc) {
    PB_CHECK( loc );
    return loc->imp;
}

void siptpLocateRequestTraceCompleteAnchor(SiptpLocateRequest* loc, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(loc)->locator.trace);
}

New<SiptpComponent> siptpLocateRequestComponent(SiptpLocateRequest* loc) { return impOf(loc)->locator.component; }

New<SipsnMessage> siptpLocateRequestRequest(SiptpLocateRequest* loc) { return impOf(loc)->request; }

int64_t siptpLocateRequestFlags(SiptpLocateRequest* loc) { return impOf(loc)->flags; }

PB_EVENT(siptpLocateRequest, loc, End, imp->locator.end);
PB_EVENT(siptpLocateRequest, loc, Error, imp->locator.error);

New<PbVector> siptpLocateRequestLocations(SiptpLocateRequest* loc) { return impOf(loc)->locator.locations(); }

int siptpLocateRequestHasLocations(SiptpLocateRequest* loc) { return Ref(siptpLocateRequestLocations(loc)) != nullptr; }
