#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_target.h"

struct PbAlertable : pb::Object<PbAlertable, pb___sort_PB_ALERTABLE> {
    Ref<PbAlertableImp> imp;

    explicit PbAlertable(const pb::Target& target) : imp(pb::make<PbAlertableImp>(target)) {}

    ~PbAlertable() { imp->halt(); }
};

PB_DEFINE_TYPE(PbAlertable, pbAlertable, pb, PB_ALERTABLE);
PB_TARGET_CREATORS(PbAlertable, pbAlertable, pb___EventQueueImp);

void pb___AlertableAlert(PbAlertable* alertable) {
    PB_CHECK( alertable );
    alertable->imp->act();
}

New<PbAlertableImp> pb___AlertableImp(PbAlertable* alertable) {
    PB_CHECK( alertable );
    return alertable->imp;
}

PB_DEFINE_TYPE(PbAlertableImp, pb___AlertableImp, pb, PB___ALERTABLE_IMP);
PB_TARGET_CREATORS(PbAlertableImp, pb___AlertableImp, pb___EventQueueImp);

void pb___AlertableImpAlert(PbAlertableImp* imp) {
    PB_CHECK( imp );
    imp->act();
}

void pb___AlertableImpHalt(PbAlertableImp* imp) {
    PB_CHECK( imp );
    imp->halt();
}
