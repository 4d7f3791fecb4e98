// The region guards the map.
#include "cs/control/cs_control_terminate_db.h"
#include <map>
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_identifier.h"
#include "tr/tr.h"

struct CsControlTerminateImp : pb::Object<CsControlTerminateImp, cs___sort_CS___CONTROL_TERMINATE_IMP> {
    Ref<TrStream> trs = trStreamCreateCstr("CS_CONTROL_TERMINATE", -1);
    Ref<PbIdentifier> identifier = pbIdentifierCreate();
    Ref<PbSignal> desired = pbSignalCreate();
};

PB_DEFINE_TYPE(CsControlTerminateImp, cs___ControlTerminateImp, cs, CS___CONTROL_TERMINATE_IMP);

New<CsControlTerminateImp> cs___ControlTerminateImpCreate(TrAnchor* optionalAnchor) {
    Ref<CsControlTerminateImp> imp = pb::make<CsControlTerminateImp>();
    if (optionalAnchor) trAnchorComplete(optionalAnchor, imp->trs);
    Ref<PbString> identifier = pbIdentifierString(imp->identifier);
    trStreamSetPropertyCstrString(imp->trs, "csControlTerminateIdentifier", -1, identifier);
    trStreamSetPropertyCstrBool(imp->trs, "csControlTerminateDesired", -1, PB_FALSE);
    cs___ControlTerminateDbRegister(imp->identifier, imp);
    return imp;
}

void cs___ControlTerminateImpHalt(CsControlTerminateImp* imp) {
    PB_CHECK( imp );
    cs___ControlTerminateDbUnregister(imp->identifier);
}

void cs___ControlTerminateImpTraceCompleteAnchor(CsControlTerminateImp* imp, TrAnchor* anchor) {
    PB_CHECK( imp );
    trAnchorComplete(anchor, imp->trs);
}

PB_EVENT(cs___ControlTerminateImp, imp, Desired, desired);

void cs___ControlTerminateImpSetDesired(CsControlTerminateImp* imp) {
    PB_CHECK( imp );
    trStreamSetPropertyCstrBool(imp->trs, "csControlTerminateDesired", -1, PB_TRUE);
    pbSignalAssert(imp->desired);
}

static PbRegion* region;
static std::map<Ref<PbIdentifier>, Ref<CsControlTerminateImp>>* imps;

void cs___ControlTerminateDbStartup() {
    region = pbRegionCreate().obj;
    imps = new std::remove_pointer_t<decltype(imps)>;
}

void cs___ControlTerminateDbShutdown() {
    pb::drop(region);
    delete std::exchange(imps, nullptr);
}

void cs___ControlTerminateDbRegister(PbIdentifier* identifier, CsControlTerminateImp* terminateImp) {
    PB_CHECK( identifier );
    PB_CHECK( terminateImp );
    pb::Guard guard(region);
    imps->insert_or_assign(identifier, terminateImp);
}

void cs___ControlTerminateDbUnregister(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    pb::Guard guard(region);
    imps->erase(identifier);
}

int cs___ControlTerminateDbTerminateSetDesired(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    Ref<CsControlTerminateImp> imp;
    {
        pb::Guard guard(region);
        auto found = imps->find(identifier);
        if (found == imps->end()) return PB_FALSE;
        imp = found->second;
    }
    cs___ControlTerminateImpSetDesired(imp);
    return PB_TRUE;
}
