// siptp_locator.h tells what the monitor guards.
#include "siptp/locate/siptp_locate_request.h"
#include "pb/base/value/pb_vector.h"
#include "sipsn/sipsn.h"
#include "siptp/locate/siptp_locator.h"
#include "tr/tr.h"

static void runLocator(PbObj* argument);

struct SiptpLocateRequestImp : pb::Object<SiptpLocateRequestImp, siptp___sort_SIPTP___LOCATE_REQUEST_IMP> {
    siptp::Locator locator;
    const Ref<SipsnMessage> request;
    const int64_t flags;

    SiptpLocateRequestImp(SiptpComponent* comp, SipsnMessage* request, int64_t flags, TrAnchor* optionalAnchor)
        : locator("SIPTP_LOCATE_REQUEST", comp, optionalAnchor,
                  {runLocator, this, "siptp___LocateRequestImpProcessFunc"}),
          request(request),
          flags(siptpLocateFlagsNormalize(flags)) {}

    void start() PB_REQUIRES(locator.monitor) {
        if (std::optional<siptp::HostQuestion> nextHop = siptp::nextHopOf(request, flags, locator.trace))
            locator.search(*nextHop, pbVectorCreate());
        else locator.fail();
    }
};

PB_DEFINE_TYPE(SiptpLocateRequestImp, siptp___LocateRequestImp, siptp, SIPTP___LOCATE_REQUEST_IMP);

static void runLocator(PbObj* argument) { siptp___LocateRequestImpFrom(argument)->locator.run(); }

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
