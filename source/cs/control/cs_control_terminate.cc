/*
 * Gives out a handle around the control that the identifier table holds. The table's reference
 * alone would keep that control alive for good, so the handle is a separate object, and freeing it
 * takes the control out of the table. The other functions check the handle and pass the call on.
 */
#include "cs/control/cs_control_terminate.h"
#include "cs/control/cs_control_terminate_db.h"

struct CsControlTerminate : pb::Object<CsControlTerminate, cs___sort_CS_CONTROL_TERMINATE> {
    Ref<CsControlTerminateImp> imp;

    explicit CsControlTerminate(CsControlTerminateImp* imp) : imp(imp) {}

    // The member is released only after this body, so the control is still valid here. It may live
    // on for a moment if another thread has just found it in the table.
    ~CsControlTerminate() { cs___ControlTerminateImpHalt(imp); }
};

PB_DEFINE_TYPE(CsControlTerminate, csControlTerminate, cs, CS_CONTROL_TERMINATE);

New<CsControlTerminate> csControlTerminateCreate(TrAnchor* optionalAnchor) {
    Ref<CsControlTerminateImp> imp = cs___ControlTerminateImpCreate(optionalAnchor);
    return pb::make<CsControlTerminate>(imp);
}

void csControlTerminateTraceCompleteAnchor(CsControlTerminate* term, TrAnchor* anchor) {
    PB_CHECK( term );
    cs___ControlTerminateImpTraceCompleteAnchor(term->imp, anchor);
}

int csControlTerminateDesired(CsControlTerminate* term) {
    PB_CHECK( term );
    return cs___ControlTerminateImpDesired(term->imp);
}

void csControlTerminateDesiredAddSignalable(CsControlTerminate* term, PbSignalable* signalable) {
    PB_CHECK( term );
    cs___ControlTerminateImpDesiredAddSignalable(term->imp, signalable);
}

void csControlTerminateDesiredDelSignalable(CsControlTerminate* term, PbSignalable* signalable) {
    PB_CHECK( term );
    cs___ControlTerminateImpDesiredDelSignalable(term->imp, signalable);
}

void csControlTerminateSetDesired(CsControlTerminate* term) {
    PB_CHECK( term );
    cs___ControlTerminateImpSetDesired(term->imp);
}
