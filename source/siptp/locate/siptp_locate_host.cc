// siptp_locator.h tells what the monitor guards.
#include "siptp/locate/siptp_locate_host.h"
#include "pb/base/value/pb_vector.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/sipsn.h"
#include "siptp/locate/siptp_locator.h"
#include "tr/tr.h"

static void runLocator(PbObj* argument);

struct SiptpLocateHostImp : pb::Object<SiptpLocateHostImp, siptp___sort_SIPTP___LOCATE_HOST_IMP> {
    siptp::Locator locator;
    const siptp::HostQuestion question;

    SiptpLocateHostImp(SiptpComponent* comp, const siptp::HostQuestion& question, TrAnchor* optionalAnchor)
        : locator("SIPTP_LOCATE_HOST", comp, optionalAnchor, {runLocator, this, "siptp___LocateHostImpProcessFunc"}),
          question(question) {}

    void start() PB_REQUIRES(locator.monitor) {
        TrStream* trace = locator.trace;
        tr::set(trace, "siptpLocateHost", question.host);
        if (question.port != -1) tr::set(trace, "siptpLocatePort", question.port);
        if (question.transport != SIPBN_TRANSPORT_INVALID)
            tr::set(trace, "siptpLocateTransport", sipbnTransportToString(question.transport));
        tr::set(trace, "siptpLocateFlags", siptpLocateFlagsToString(question.flags));
        locator.search(question, pbVectorCreate());
    }
};

PB_DEFINE_TYPE(SiptpLocateHostImp, siptp___LocateHostImp, siptp, SIPTP___LOCATE_HOST_IMP);

static void runLocator(PbObj* argument) { siptp___LocateHostImpFrom(argument)->locator.run(); }

struct SiptpLocateHost : pb::Object<SiptpLocateHost, siptp___sort_SIPTP_LOCATE_HOST> {
    const Ref<SiptpLocateHostImp> imp;

    explicit SiptpLocateHost(SiptpLocateHostImp* imp) : imp(imp) {}

    ~SiptpLocateHost() { imp->locator.halt("[siptp___LocateHostImpHalt()]"); }
};

PB_DEFINE_TYPE(SiptpLocateHost, siptpLocateHost, siptp, SIPTP_LOCATE_HOST);

New<SiptpLocateHost> siptpLocateHostCreate(SiptpComponent* comp, PbString* host, int64_t optionalPort,
                                           int64_t optionalTransport, int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( comp );
    PB_CHECK( sipsnHostOk( host ) );
    PB_CHECK( optionalPort == -1 || sipsnPortOk( optionalPort ) );
    PB_CHECK( optionalTransport == SIPBN_TRANSPORT_INVALID || SIPBN_TRANSPORT_OK( optionalTransport ) );
    siptp::HostQuestion question = {host, optionalPort, optionalTransport, siptpLocateFlagsNormalize(flags)};
    Ref<SiptpLocateHostImp> imp = pb::make<SiptpLocateHostImp>(comp, question, optionalAnchor);
    pb::Guard guard(imp->locator.monitor);
    imp->start();
    return pb::make<SiptpLocateHost>(imp);
}

static SiptpLocateHostImp* impOf(SiptpLocateHost* loc) {
    PB_CHECK( loc );
    return loc->imp;
}

void siptpLocateHostTraceCompleteAnchor(SiptpLocateHost* loc, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(loc)->locator.trace);
}

New<SiptpComponent> siptpLocateHostComponent(SiptpLocateHost* loc) { return impOf(loc)->locator.component; }

New<PbString> siptpLocateHostHost(SiptpLocateHost* loc) { return impOf(loc)->question.host; }

int64_t siptpLocateHostPort(SiptpLocateHost* loc) { return impOf(loc)->question.port; }

int siptpLocateHostHasPort(SiptpLocateHost* loc) { return impOf(loc)->question.port != -1; }

int64_t siptpLocateHostTransport(SiptpLocateHost* loc) { return impOf(loc)->question.transport; }

int siptpLocateHostHasTransport(SiptpLocateHost* loc) {
    return impOf(loc)->question.transport != SIPBN_TRANSPORT_INVALID;
}

int64_t siptpLocateHostFlags(SiptpLocateHost* loc) { return impOf(loc)->question.flags; }

PB_EVENT(siptpLocateHost, loc, End, imp->locator.end);
PB_EVENT(siptpLocateHost, loc, Error, imp->locator.error);

New<PbVector> siptpLocateHostLocations(SiptpLocateHost* loc) { return impOf(loc)->locator.locations(); }

int siptpLocateHostHasLocations(SiptpLocateHost* loc) { return Ref(siptpLocateHostLocations(loc)) != nullptr; }
