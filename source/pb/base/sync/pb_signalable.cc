#include "pb/base/sync/pb_signalable.h"
#include "pb/base/sync/pb_target.h"

struct PbSignalable : pb::Object<PbSignalable, pb___sort_PB_SIGNALABLE> {
    Ref<PbSignalableImp> imp;

    explicit PbSignalable(const pb::Target& target) : imp(pb::make<PbSignalableImp>(target)) {}

    ~PbSignalable() { imp->halt(); }
};

PB_DEFINE_TYPE(PbSignalable, pbSignalable, pb, PB_SIGNALABLE);

New<PbSignalable> pbSignalableCreateWithProcess(PbProcess* process) {
    return pb::make<PbSignalable>(pb::Target(process));
}

New<PbSignalable> pbSignalableCreateWithBarrier(PbBarrier* barrier) {
    return pb::make<PbSignalable>(pb::Target(barrier));
}

New<PbSignalable> pbSignalableCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event) {
    return pb::make<PbSignalable>(pb::Target::withWeakQueue(eventQueue, event));
}

New<PbSignalable> pbSignalableCreateWithSignal(PbSignal* signal) { return pb::make<PbSignalable>(pb::Target(signal)); }

New<PbSignalable> pbSignalableCreateWithAlert(PbAlert* alert) { return pb::make<PbSignalable>(pb::Target(alert)); }

New<PbSignalable> pbSignalableCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument) {
    return pb::make<PbSignalable>(pb::Target(signalFunc, argument));
}

void pb___SignalableSignal(PbSignalable* signalable) {
    PB_CHECK( signalable );
    signalable->imp->act();
}

New<PbSignalableImp> pb___SignalableImp(PbSignalable* signalable) {
    PB_CHECK( signalable );
    return signalable->imp;
}

PB_DEFINE_TYPE(PbSignalableImp, pb___SignalableImp, pb, PB___SIGNALABLE_IMP);

New<PbSignalableImp> pb___SignalableImpCreateWithProcess(PbProcess* process) {
    return pb::make<PbSignalableImp>(pb::Target(process));
}

New<PbSignalableImp> pb___SignalableImpCreateWithBarrier(PbBarrier* barrier) {
    return pb::make<PbSignalableImp>(pb::Target(barrier));
}

New<PbSignalableImp> pb___SignalableImpCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event) {
    return pb::make<PbSignalableImp>(pb::Target::withWeakQueue(eventQueue, event));
}

New<PbSignalableImp> pb___SignalableImpCreateWithSignal(PbSignal* signal) {
    return pb::make<PbSignalableImp>(pb::Target(signal));
}

New<PbSignalableImp> pb___SignalableImpCreateWithAlert(PbAlert* alert) {
    return pb::make<PbSignalableImp>(pb::Target(alert));
}

New<PbSignalableImp> pb___SignalableImpCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument) {
    return pb::make<PbSignalableImp>(pb::Target(signalFunc, argument));
}

void pb___SignalableImpSignal(PbSignalableImp* imp) {
    PB_CHECK( imp );
    imp->act();
}

void pb___SignalableImpHalt(PbSignalableImp* imp) {
    PB_CHECK( imp );
    imp->halt();
}
