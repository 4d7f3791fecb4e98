// The monitor guards the options and the update signal. Inside it only the trace's lock is taken.
#include "in/qos/in_qos_stack.h"
#include "cs/sort/cs_configurable.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

struct InQosStack : pb::Object<InQosStack, in___sort_IN_QOS_STACK> {
    Ref<TrStream> trace = trStreamCreateCstr("IN_QOS_STACK", -1);
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal = pbSignalCreate();
    Ref<InQosOptions> options;

    explicit InQosStack(InQosOptions* options) : options(options) {}

    void traceOptions() { trStreamSetConfiguration(trace, Ref(inQosOptionsStore(options, PB_FALSE))); }
};

PB_DEFINE_TYPE(InQosStack, inQosStack, in, IN_QOS_STACK);

New<InQosStack> inQosStackCreate(InQosOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<InQosStack> stack = pb::make<InQosStack>(opt);
    trAnchorComplete(optionalAnchor, stack->trace);
    stack->traceOptions();
    return stack;
}

void inQosStackTraceCompleteAnchor(InQosStack* stack, TrAnchor* anchor) {
    PB_CHECK( stack );
    trAnchorComplete(anchor, stack->trace);
}

PB_GET_LOCKED(inQosStack, stack, Options, options, monitor);

void inQosStackSetOptions(InQosStack* stack, InQosOptions* opt) {
    PB_CHECK( stack );
    PB_CHECK( opt );
    pb::Guard guard(stack->monitor);
    bool isChange = !inQosOptionsEquals(stack->options, opt);
    pb::replace(stack->options, opt);
    if (!isChange) return;
    stack->traceOptions();
    pb::renew(stack->updateSignal);
}

void in___QosStackConfiguration(InQosStack* stack, Ref<InQosOptions>* opt) {
    PB_CHECK( stack );
    if (opt) pb::replace(*opt, inQosStackOptions(stack));
}

void in___QosStackConfigurationAddSignalable(InQosStack* stack, PbSignalable* signalable) {
    PB_CHECK( stack );
    pb::Guard guard(stack->monitor);
    pbSignalAddSignalable(stack->updateSignal, signalable);
}

void in___QosStackConfigurationDelSignalable(InQosStack* stack, PbSignalable* signalable) {
    PB_CHECK( stack );
    pb::Guard guard(stack->monitor);
    pbSignalDelSignalable(stack->updateSignal, signalable);
}

static constexpr cs::Configurable<InQosStack, InQosOptions> configurable = {
    .create = inQosStackCreate,
    .options = inQosStackOptions,
    .setOptions = inQosStackSetOptions,
    .defaultOptions = inQosOptionsCreate,
    .restore = inQosOptionsRestore,
    .store = inQosOptionsStore,
    .traceCompleteAnchor = inQosStackTraceCompleteAnchor,
};
static CsSortBackend* backend;

void in___QosStackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void in___QosStackCsShutdown() { pb::drop(backend); }
