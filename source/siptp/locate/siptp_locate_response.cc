// siptp_locator.h tells what the monitor guards.
#include "siptp/locate/siptp_locate_response.h"
#include "pb/base/value/pb_vector.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/sipsn.h"
#include "siptp/component/siptp_component.h"
#include "siptp/locate/siptp_locate_host.h"
#include "siptp/locate/siptp_locator.h"
#include "siptp/location/siptp_locate_filter.h"
#include "siptp/location/siptp_top_via.h"
#include "tr/tr.h"

using siptp::TopVia;

// Null when the Via can be read.
static const char* textOf(TopVia::Fault fault) {
    switch (fault) {
        case TopVia::Fault::NoHeader:
            return "[siptp___LocateResponseImpCreate()] sipsnHeaderViaTryDecodeFromMessage(): null";
        case TopVia::Fault::NoEntry: return "[siptp___LocateResponseImpCreate()] sipsnHeaderViaViasLength(): 0";
        case TopVia::Fault::Malformed: return "[siptp___LocateResponseImpCreate()] sipsnHeaderViaDecodeViaAt(): null";
        case TopVia::Fault::None: break;
    }
    return nullptr;
}

static void runLocator(PbObj* argument);

struct SiptpLocateResponseImp : pb::Object<SiptpLocateResponseImp, siptp___sort_SIPTP___LOCATE_RESPONSE_IMP> {
    siptp::Locator locator;
    const Ref<SipsnMessage> response;

    // The three sources, in their order. The first two may be null.
    Ref<SiptpLocateHost> maddrLocator;
    Ref<SiptpLocation> received;
    Ref<SiptpLocateHost> hostLocator;

    SiptpLocateResponseImp(SiptpComponent* comp, SipsnMessage* response, TrAnchor* optionalAnchor)
        : locator("SIPTP_LOCATE_RESPONSE", comp, optionalAnchor,
                  {runLocator, this, "siptp___LocateResponseImpProcessFunc"}),
          response(response) {}

    void start() PB_REQUIRES(locator.monitor) {
        TrStream* trace = locator.trace;
        TopVia via(response);
        if (const char* text = textOf(via.fault)) return locator.fail(text);
        tr::line(trace, "[siptp___LocateResponseImpCreate()] transport: %~s", pb::string(via.view.transport));
        if (via.transport == SIPBN_TRANSPORT_INVALID)
            return locator.fail(
                "[siptp___LocateResponseImpCreate()] sipbnTransportTryDecode(): SIPBN_TRANSPORT_INVALID");

        Ref<PbString> host = pb::string(via.view.host);
        Ref<PbString> maddr = via.view.maddr.empty() ? nullptr : pb::string(via.view.maddr);
        received = via.sourceLocation(Ref(siptpComponentOptions(locator.component)));
        traceVia(host, maddr, via.view.rport);

        if (via.followsMaddr())
            maddrLocator = siptpLocateHostCreate(locator.component, maddr, via.port(), via.transport,
                                                 SIPTP_LOCATE_FLAG_DISABLE_SRV,
                                                 tr::anchor(trace, TR_ANCHOR_USES, "siptpLocateMaddr"));
        hostLocator = siptpLocateHostCreate(locator.component, host, via.port(), via.transport, 0,
                                            tr::anchor(trace, TR_ANCHOR_USES, "siptpLocateHost"));
        advance();
    }

    void traceVia(PbString* host, PbString* optionalMaddr, int64_t rport) {
        TrStream* trace = locator.trace;
        Ref<InAddress> source = received ? siptpAddressInAddress(Ref(siptpLocationAddress(received))) : nullptr;
        tr::line(trace, "[siptp___LocateResponseImpCreate()] host: %s", host);
        tr::line(trace, "[siptp___LocateResponseImpCreate()] received: %o", source);
        tr::line(trace, "[siptp___LocateResponseImpCreate()] maddr: %s", optionalMaddr);
        tr::line(trace, "[siptp___LocateResponseImpCreate()] rport: %i", rport);
    }

    void advance() PB_REQUIRES(locator.monitor) {
        if (!locator.hasEnded(maddrLocator) || !locator.hasEnded(hostLocator)) return;
        if ((maddrLocator && siptpLocateHostError(maddrLocator)) || siptpLocateHostError(hostLocator))
            return locator.fail("[siptp___LocateResponseImpStateLocate()] siptpLocateHostError(): true");

        Ref<PbVector> locations = maddrLocator ? siptpLocateHostLocations(maddrLocator) : pbVectorCreate();
        if (received) pbVectorAppendObj(&locations, siptpLocationObj(received));
        pbVectorAppend(&locations, Ref(siptpLocateHostLocations(hostLocator)));
        siptp___LocateFilterDuplicates(&locations);
        locator.succeed(locations);
    }
};

PB_DEFINE_TYPE(SiptpLocateResponseImp, siptp___LocateResponseImp, siptp, SIPTP___LOCATE_RESPONSE_IMP);

static void runLocator(PbObj* argument) {
    SiptpLocateResponseImp* imp = siptp___LocateResponseImpFrom(argument);
    pb::Guard guard(imp->locator.monitor);
    if (imp->locator.isAtWork()) imp->advance();
}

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
