// The monitor keeps the trace in step with the options.
#include "in/map_static/in_map_static_stack.h"
#include "cs/sort/cs_configurable.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

struct InMapStaticStack : pb::Object<InMapStaticStack, in___sort_IN_MAP_STATIC_STACK> {
    Ref<TrStream> trace = tr::stream("IN_MAP_STATIC_STACK");
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<InMapStaticOptions> options PB_GUARDED_BY(monitor);
};

PB_DEFINE_TYPE(InMapStaticStack, inMapStaticStack, in, IN_MAP_STATIC_STACK);

New<InMapStaticStack> inMapStaticStackCreate(InMapStaticOptions* options, TrAnchor* optionalAnchor) {
    Ref<InMapStaticStack> stack = pb::make<InMapStaticStack>();
    trAnchorComplete(optionalAnchor, stack->trace);
    inMapStaticStackSetOptions(stack, options);
    return stack;
}

void inMapStaticStackTraceCompleteAnchor(InMapStaticStack* stack, TrAnchor* anchor) {
    PB_CHECK( stack );
    trAnchorComplete(anchor, stack->trace);
}

PB_GET_LOCKED(inMapStaticStack, stack, Options, options, monitor);

void inMapStaticStackSetOptions(InMapStaticStack* stack, InMapStaticOptions* options) {
    PB_CHECK( stack );
    PB_CHECK( options );
    Ref<PbStore> configuration = inMapStaticOptionsStore(options);
    pb::Guard guard(stack->monitor);
    trStreamSetConfiguration(stack->trace, configuration);
    pb::replace(stack->options, options);
}

static constexpr cs::Configurable<InMapStaticStack, InMapStaticOptions> configurable = {
    .create = inMapStaticStackCreate,
    .options = inMapStaticStackOptions,
    .setOptions = inMapStaticStackSetOptions,
    .defaultOptions = inMapStaticOptionsCreate,
    .restore = inMapStaticOptionsRestore,
    .store = inMapStaticOptionsStore,
    .traceCompleteAnchor = inMapStaticStackTraceCompleteAnchor,
};
static CsSortBackend* sortBackend;

void in___MapStaticStackCsStartup() { sortBackend = cs::createSortBackend<configurable>().obj; }

void in___MapStaticStackCsShutdown() { pb::drop(sortBackend); }
