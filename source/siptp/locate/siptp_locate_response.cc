// siptp_locator.h tells what the monitor guards.
#include "siptp/locate/siptp_locate_response.h"
#include "pb/base/value/pb_vector.h"
#include "sipsn/sipsn.h"
#include "siptp/component/siptp_component.h"
#include "siptp/locate/siptp_locator.h"
#include "siptp/location/siptp_top_via.h"
#include "tr/tr.h"

using siptp::TopVia;

static void runLocator(PbObj* argument);

struct SiptpLocateResponseImp : pb::Object<SiptpLocateResponseImp, siptp___sort_SIPTP___LOCATE_RESPONSE_IMP> {
    siptp::Locator locator;
    const Ref<SipsnMessage> response;

    SiptpLocateResponseImp(SiptpComponent* comp, SipsnMessage* response, TrAnchor* optionalAnchor)
        : locator("SIPTP_LOCATE_RESPONSE", comp, optionalAnchor,
                  {runLocator, this, "siptp___LocateResponseImpProcessFunc"}),
          response(response) {}

    void start() PB_REQUIRES(locator.monitor) {
        TopVia via(response);
        std::optional<siptp::HostQuestion> sender = siptp::senderOf(response, via, locator.trace);
        if (!sender) return locator.fail();

        Ref<SiptpLocation> maddr = via.maddrLocation(siptp::networkOf(locator.component).address);
        Ref<SiptpLocation> received = via.sourceLocation(Ref(siptpComponentOptions(locator.component)));
        Ref<PbVector> locations = pbVectorCreate();
        if (maddr) pbVectorAppendObj(&locations, siptpLocationObj(maddr));
        if (received) pbVectorAppendObj(&locations, siptpLocationObj(received));
        locator.search(*sender, locations);
    }
};

PB_DEFINE_TYPE(SiptpLocateResponseImp, siptp___LocateResponseImp, siptp, SIPTP___LOCATE_RESPONSE_IMP);

static void runLocator(PbObj* argument) { siptp___LocateResponseImpFrom(argument)->locator.run(); }

struct SiptpLocateResponse : pb::Object<SiptpLocateResponse, siptp___sort_SIPTP_LOCATE_RESPONSE> {
    const Ref<SiptpLocateResponseImp> imp;

    explicit SiptpLocateResponse(SiptpLocateResponseImp* imp) : imp(imp) {}

    ~SiptpLocateResponse() { imp->locator.halt("[siptp___LocateResponseImpHalt()]"); }
};

PB_DEFINE_TYPE(SiptpLocateResponse, siptpLocateResponse, siptp, SIPTP_LOCATE_RESPONSE);

New<SiptpLocateResponse> siptpLocateResponseCreate(SiptpComponent* comp, SipsnMessage* response,
                                                   TrAnchor* optionalAnchor) {
    PB_CHECK( comp );
    PB_CHECK( sipsnMessageIsResponse( response ) );
    Ref<SiptpLocateResponseImp> imp = pb::make<SiptpLocateResponseImp>(comp, response, optionalAnchor);
    pb::Guard guard(imp->locator.monitor);
    imp->start();
    return pb::make<SiptpLocateResponse>(imp);
}

static SiptpLocateResponseImp* impOf(SiptpLocateResponse* loc) {
    PB_CHECK( loc );
    return loc->imp;
}

void siptpLocateResponseTraceCompleteAnchor(SiptpLocateResponse* loc, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(loc)->locator.trace);
}

New<SiptpComponent> siptpLocateResponseComponent(SiptpLocateResponse* loc) { return impOf(loc)->locator.component; }

New<SipsnMessage> siptpLocateResponseResponse(SiptpLocateResponse* loc) { return impOf(loc)->response; }

PB_EVENT(siptpLocateResponse, loc, End, imp->locator.end);
PB_EVENT(siptpLocateResponse, loc, Error, imp->locator.error);

New<PbVector> siptpLocateResponseLocations(SiptpLocateResponse* loc) { return impOf(loc)->locator.locations(); }

int siptpLocateResponseHasLocations(SiptpLocateResponse* loc) {
    return Ref(siptpLocateResponseLocations(loc)) != nullptr;
}
