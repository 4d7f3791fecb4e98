#include "cs/scheduler/cs_scheduler_options.h"
#include "pb/base/store/pb_store.h"

struct CsSchedulerOptions : pb::Object<CsSchedulerOptions, cs___sort_CS_SCHEDULER_OPTIONS> {
    int64_t events = 1;
    int64_t interval = CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND;
};

PB_DEFINE_TYPE(CsSchedulerOptions, csSchedulerOptions, cs, CS_SCHEDULER_OPTIONS);

New<CsSchedulerOptions> csSchedulerOptionsCreate() { return pb::make<CsSchedulerOptions>(); }

New<CsSchedulerOptions> csSchedulerOptionsCreateFrom(CsSchedulerOptions* source) {
    PB_CHECK( source );
    return pb::make<CsSchedulerOptions>(*source);
}

New<PbStore> csSchedulerOptionsStore(CsSchedulerOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "events", opt->events);
    pb::put(&store, "interval", opt->interval, csSchedulerIntervalToString);
    return store;
}

New<CsSchedulerOptions> csSchedulerOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsSchedulerOptions> opt = csSchedulerOptionsCreate();
    pb::take(store, "events", opt->events, [](int64_t events) { return events > 0; });
    pb::restore(store, "interval", opt->interval, csSchedulerIntervalFromString);
    return opt;
}

PB_FIELD(csSchedulerOptions, opt, Events, events, events, events >= 1);
PB_FIELD(csSchedulerOptions, opt, Interval, interval, iv, CS_SCHEDULER_INTERVAL_OK( iv ));
