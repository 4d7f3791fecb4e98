// Inside the monitor only the trace's lock is taken.
#include "in/qos/in_qos_stack.h"
#include "cs/sort/cs_configurable.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

struct InQosStack : pb::Object<InQosStack, in___sort_IN_QOS_STACK> {
    Ref<TrStream> trace = tr::stream("IN_QOS_STACK");
    Ref<PbMonitor> monitor = pbMonitorCreate();
    // Stands for the next change of the options and is renewed when one happens.
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    Ref<InQosOptions> options PB_GUARDED_BY(monitor);

    explicit InQosStack(InQosOptions* options) : options(options) {}

    void traceOptions() PB_REQUIRES(monitor) {
        // PB_FALSE leaves settings at their default out of the trace.
        trStreamSetConfiguration(trace, Ref(inQosOptionsStore(options, PB_FALSE)));
    }
};

PB_DEFINE_TYPE(InQosStack, inQosStack, in, IN_QOS_STACK);

New<InQosStack> inQosStackCreate(InQosOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<InQosStack> stack = pb::make<InQosStack>(opt);
    trAnchorComplete(optionalAnchor, stack->trace);
    // The stack has not been returned to the caller yet; the guard is here because traceOptions
    // requires the monitor.
    pb::Guard guard(stack->monitor);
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
    // Compared before the replacement, after which the two would be the same object.
    bool isChange = !inQosOptionsEquals(stack->options, opt);
    // Equal options still replace the old object, but are neither traced nor signaled.
    pb::replace(stack->options, opt);
    if (!isChange) return;
    stack->traceOptions();
    // Renewed under the monitor and after the replacement, so a woken waiter that reads the
    // options gets the new ones.
    pb::renew(stack->updateSignal);
}

void in___QosStackConfiguration(InQosStack* stack, Ref<InQosOptions>* opt) {
    PB_CHECK( stack );
    // inQosStackOptions takes the monitor itself, so there is no guard here.
    if (opt) pb::replace(*opt, inQosStackOptions(stack));
}

using in___QosStack___Record = InQosStack;  // for the next row
// Defines the Add and Del functions of the header on updateSignal.
PB_UPDATE(in___QosStack, stack, Configuration, updateSignal, monitor);

static constexpr cs::Configurable<InQosStack, InQosOptions> configurable = {
    .create = inQosStackCreate,
    .options = inQosStackOptions,
    .setOptions = inQosStackSetOptions,
    .defaultOptions = inQosOptionsCreate,
    .restore = inQosOptionsRestore,
    .store = inQosOptionsStore,
    .traceCompleteAnchor = inQosStackTraceCompleteAnchor,
};
// A plain pointer, so nothing is released by itself at exit: shutdown has to drop what startup
// made.
static CsSortBackend* backend;

void in___QosStackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void in___QosStackCsShutdown() { pb::drop(backend); }
