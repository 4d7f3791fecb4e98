#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_target.h"

struct PbAlertable : pb::Object<PbAlertable, pb___sort_PB_ALERTABLE> {
    Ref<PbAlertableImp> imp;

    explicit PbAlertable(const pb::Target& target) : imp(pb::make<PbAlertableImp>(target)) {}

    ~PbAlertable() { imp->halt(); }
};

PB_DEFINE_TYPE(PbAlertable, pbAlertable, pb, PB_ALERTABLE);

New<PbAlertable> pbAlertableCreateWithProcess(PbProcess* process) { return pb::make<PbAlertable>(pb::Target(process)); }

New<PbAlertable> pbAlertableCreateWithBarrier(PbBarrier* barrier) { return pb::make<PbAlertable>(pb::Target(barrier)); }

New<PbAlertable> pbAlertableCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event) {
    return pb::make<PbAlertable>(pb::Target::withWeakQueue(eventQueue, event));
}

New<PbAlertable> pbAlertableCreateWithSignal(PbSignal* signal) { return pb::make<PbAlertable>(pb::Target(signal)); }

New<PbAlertable> pbAlertableCreateWithAlert(PbAlert* alert) { return pb::make<PbAlertable>(pb::Target(alert)); }

New<PbAlertable> pbAlertableCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument) {
    return pb::make<PbAlertable>(pb::Target(signalFunc, argument));
}

void pb___AlertableAlert(PbAlertable* alertable) {
    PB_CHECK( alertable );
    alertable->imp->act();
}

New<PbAlertableImp> pb___AlertableImp(PbAlertable* alertable) {
    PB_CHECK( alertable );
    return alertable->imp;
}

PB_DEFINE_TYPE(PbAlertableImp, pb___AlertableImp, pb, PB___ALERTABLE_IMP);

New<PbAlertableImp> pb___AlertableImpCreateWithProcess(PbProcess* process) {
    return pb::make<PbAlertableImp>(pb::Target(process));
}

New<PbAlertableImp> pb___AlertableImpCreateWithBarrier(PbBarrier* barrier) {
    return pb::make<PbAlertableImp>(pb::Target(barrier));
}

New<PbAlertableImp> pb___AlertableImpCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event) {
    return pb::make<PbAlertableImp>(pb::Target::withWeakQueue(eventQueue, event));
}

New<PbAlertableImp> pb___AlertableImpCreateWithSignal(PbSignal* signal) {
    return pb::make<PbAlertableImp>(pb::Target(signal));
}

New<PbAlertableImp> pb___AlertableImpCreateWithAlert(PbAlert* alert) {
    return pb::make<PbAlertableImp>(pb::Target(alert));
}

New<PbAlertableImp> pb___AlertableImpCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument) {
    return pb::make<PbAlertableImp>(pb::Target(signalFunc, argument));
}

void pb___AlertableImpAlert(PbAlertableImp* imp) {
    PB_CHECK( imp );
    imp->act();
}

void pb___AlertableImpHalt(PbAlertableImp* imp) {
    PB_CHECK( imp );
    imp->halt();
}
