/*
 * Holds the two settings and lists them once, in eachField, for both storing and restoring. The
 * setters test the same ranges, but end the process where a restore keeps the default.
 */
#include "cs/scheduler/cs_scheduler_options.h"
#include "pb/base/store/pb_store_fields.h"

struct CsSchedulerOptions : pb::Object<CsSchedulerOptions, cs___sort_CS_SCHEDULER_OPTIONS> {
    int64_t events = 1;
    int64_t interval = CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND;

    void eachField(auto with) {
        // A stored 0 fails this test, so events stays 1.
        with("events", events, [](int64_t events) { return events > 0; });
        // Stored as a name, not a number. An unknown name gives -1, which is no interval.
        with("interval", interval, csSchedulerIntervalToString, csSchedulerIntervalFromString);
    }
};

PB_DEFINE_TYPE(CsSchedulerOptions, csSchedulerOptions, cs, CS_SCHEDULER_OPTIONS);

New<CsSchedulerOptions> csSchedulerOptionsCreate() { return pb::make<CsSchedulerOptions>(); }

New<CsSchedulerOptions> csSchedulerOptionsCreateFrom(CsSchedulerOptions* source) {
    PB_CHECK( source );
    return pb::make<CsSchedulerOptions>(*source);
}

New<PbStore> csSchedulerOptionsStore(CsSchedulerOptions* opt) {
    PB_CHECK( opt );
    return pb::storeFields(opt);
}

New<CsSchedulerOptions> csSchedulerOptionsRestore(PbStore* store) {
    return pb::restoreFields<CsSchedulerOptions>(store);
}

PB_FIELD(csSchedulerOptions, opt, Events, events, events, events >= 1);
PB_FIELD(csSchedulerOptions, opt, Interval, interval, iv, CS_SCHEDULER_INTERVAL_OK( iv ));
