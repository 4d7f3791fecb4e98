// The monitor is held for a whole run. Inside it the observer's lock and that of the registry of back ends are taken.
#include "in/map/in_map_stack.h"
#include "cs/object/cs_object_observer.h"
#include "cs/sort/cs_configurable.h"
#include "in/map/in_map_stack_backend.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

struct InMapStackImp : pb::Object<InMapStackImp, in___sort_IN___MAP_STACK_IMP> {
    Ref<TrStream> trace = tr::stream("IN_MAP_STACK");
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "in___MapStackImpProcessFunc");
    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    Ref<CsObjectObserver> observer = csObjectObserverCreate();
    Ref<PbMonitor> monitor = pbMonitorCreate();

    Ref<InMapOptions> options PB_GUARDED_BY(monitor);
    Ref<InMapOptions> appliedOptions PB_GUARDED_BY(monitor);
    Ref<PbObj> backend PB_GUARDED_BY(monitor);
    Ref<InMapStackPeer> peer PB_GUARDED_BY(monitor);
    Ref<PbSignal> peerSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    Ref<PbSignal> configurationSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    explicit InMapStackImp(InMapOptions* options) : options(options) {}

    static void run(PbObj* argument);
    void applyOptions() PB_REQUIRES(monitor);
    void changeBackend(PbObj* newBackend) PB_REQUIRES(monitor);
};

PB_DEFINE_TYPE(InMapStackImp, in___MapStackImp, in, IN___MAP_STACK_IMP);

void InMapStackImp::run(PbObj* argument) {
    InMapStackImp* imp = in___MapStackImpFrom(argument);
    Ref<PbObj> found;  // it may hold the last reference, so it outlasts the guard
    pb::Guard guard(imp->monitor);

    bool hasNewOptions = imp->options != imp->appliedOptions;
    if (hasNewOptions) imp->applyOptions();

    csObjectObserverUpdateAddSignalable(imp->observer, imp->signalable);
    found = csObjectObserverObject(imp->observer);
    bool hasNewBackend = found != imp->backend;
    if (hasNewBackend) imp->changeBackend(found);

    if (hasNewOptions || hasNewBackend) pb::renew(imp->configurationSignal);
}

void InMapStackImp::applyOptions() {
    pb::replace(appliedOptions, options);
    trStreamSetConfiguration(trace, Ref(inMapOptionsStore(options)));
    csObjectObserverConfigure(observer, Ref(inMapOptionsBackendStackName(options)),
                              Ref(inMapOptionsBackendStack(options)));
}

void InMapStackImp::changeBackend(PbObj* newBackend) {
    pb::replace(backend, newBackend);
    pb::replace(peer, backend ? in___MapStackBackendTryCreatePeer(backend) : nullptr);
    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_IS, "inMapStackBackend");
    if (peer) inMapStackPeerTraceCompleteAnchor(peer, anchor);
    pb::renew(peerSignal);
}

struct InMapStack : pb::Object<InMapStack, in___sort_IN_MAP_STACK> {
    Ref<InMapStackImp> imp;

    explicit InMapStack(InMapOptions* options) : imp(pb::make<InMapStackImp>(options)) {}

    ~InMapStack() {
        tr::line(imp->trace, "[in___MapStackImpHalt()]");
        pbProcessHalt(imp->process);
    }
};

PB_DEFINE_TYPE(InMapStack, inMapStack, in, IN_MAP_STACK);

New<InMapStack> inMapStackCreate(InMapOptions* options, TrAnchor* optionalAnchor) {
    PB_CHECK( options );
    Ref<InMapStack> stack = pb::make<InMapStack>(options);
    trAnchorComplete(optionalAnchor, stack->imp->trace);
    InMapStackImp::run(stack->imp);
    return stack;
}

void inMapStackTraceCompleteAnchor(InMapStack* stack, TrAnchor* anchor) {
    PB_CHECK( stack );
    trAnchorComplete(anchor, stack->imp->trace);
}

New<InMapOptions> inMapStackOptions(InMapStack* stack) {
    PB_CHECK( stack );
    pb::Guard guard(stack->imp->monitor);
    return stack->imp->options;
}

void inMapStackSetOptions(InMapStack* stack, InMapOptions* options) {
    PB_CHECK( stack );
    PB_CHECK( options );
    {
        pb::Guard guard(stack->imp->monitor);
        pb::replace(stack->imp->options, options);
    }
    pbProcessSchedule(stack->imp->process);
}

New<InMapStackPeer> inMapStackPeer(InMapStack* stack) {
    PB_CHECK( stack );
    pb::Guard guard(stack->imp->monitor);
    return stack->imp->peer;
}

int inMapStackHasPeer(InMapStack* stack) { return Ref(inMapStackPeer(stack)) != nullptr; }

PB_UPDATE(inMapStack, stack, Peer, imp->peerSignal, imp->monitor);

void in___MapStackConfiguration(InMapStack* stack, Ref<InMapOptions>* options, Ref<InMapStackPeer>* peer) {
    PB_CHECK( stack );
    pb::Guard guard(stack->imp->monitor);
    if (options) pb::replace(*options, stack->imp->appliedOptions);
    if (peer) pb::replace(*peer, stack->imp->peer);
}

using in___MapStack___Record = InMapStack;  // for the next row
PB_UPDATE(in___MapStack, stack, Configuration, imp->configurationSignal, imp->monitor);

static constexpr cs::Configurable<InMapStack, InMapOptions> configurable = {
    .create = inMapStackCreate,
    .options = inMapStackOptions,
    .setOptions = inMapStackSetOptions,
    .defaultOptions = inMapOptionsCreate,
    .restore = inMapOptionsRestore,
    .store = inMapOptionsStore,
    .traceCompleteAnchor = inMapStackTraceCompleteAnchor,
};
static CsSortBackend* sortBackend;

void in___MapStackCsStartup() { sortBackend = cs::createSortBackend<configurable>().obj; }

void in___MapStackCsShutdown() { pb::drop(sortBackend); }
