#include "pb/base/sync/pb_signalable.h"
#include "pb/base/sync/pb_target.h"

struct PbSignalable : pb::Object<PbSignalable, pb___sort_PB_SIGNALABLE> {
    Ref<PbSignalableImp> imp;

    explicit PbSignalable(const pb::Target& target) : imp(pb::make<PbSignalableImp>(target)) {}

    ~PbSignalable() { imp->halt(); }
};

PB_DEFINE_TYPE(PbSignalable, pbSignalable, pb, PB_SIGNALABLE);
PB_TARGET_CREATORS(PbSignalable, pbSignalable, pb___EventQueueImp);

void pb___SignalableSignal(PbSignalable* signalable) {
    PB_CHECK( signalable );
    signalable->imp->act();
}

New<PbSignalableImp> pb___SignalableImp(PbSignalable* signalable) {
    PB_CHECK( signalable );
    return signalable->imp;
}

PB_DEFINE_TYPE(PbSignalableImp, pb___SignalableImp, pb, PB___SIGNALABLE_IMP);
PB_TARGET_CREATORS(PbSignalableImp, pb___SignalableImp, pb___EventQueueImp);

void pb___SignalableImpSignal(PbSignalableImp* imp) {
    PB_CHECK( imp );
    imp->act();
}

void pb___SignalableImpHalt(PbSignalableImp* imp) {
    PB_CHECK( imp );
    imp->halt();
}
