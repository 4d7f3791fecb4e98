// The monitor guards the other fields. Inside it the worker's lock is taken, to schedule processes.
#include "pb/base/pb_signal.h"
#include <vector>
#include "pb/base/pb_monitor.h"

struct PbSignal : pb::Object<PbSignal, pb___sort_PB_SIGNAL> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    bool isAsserted = false;
    std::vector<Ref<PbSignalable>> registered;
};
PB_DEFINE_TYPE(PbSignal, pbSignal, pb, PB_SIGNAL);

New<PbSignal> pbSignalCreate() { return pb::make<PbSignal>(); }
void pbSignalAssert(PbSignal* signal) {
    PB_CHECK( signal );
    std::vector<Ref<PbSignalable>> notified;  // released after the monitor
    pb::Guard guard(signal->monitor);
    signal->isAsserted = true;
    notified.swap(signal->registered);
    for (PbSignalable* signalable : notified) pb___SignalableNotify(signalable);
}
int pbSignalAsserted(PbSignal* signal) {
    PB_CHECK( signal );
    pb::Guard guard(signal->monitor);
    return signal->isAsserted;
}
void pbSignalAddSignalable(PbSignal* signal, PbSignalable* signalable) {
    PB_CHECK( signal );
    PB_CHECK( signalable );
    pb::Guard guard(signal->monitor);
    if (signal->isAsserted) pb___SignalableNotify(signalable);
    else signal->registered.emplace_back(signalable);
}
