// How often a scheduler lets an event happen: a number and its unit. The default is one event in each millisecond.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/scheduler/cs_scheduler_interval.h"

struct PbStore;

extern "C" {
PB_TYPE(CsSchedulerOptions, csSchedulerOptions, cs, CS_SCHEDULER_OPTIONS);
New<CsSchedulerOptions> csSchedulerOptionsCreate();
New<CsSchedulerOptions> csSchedulerOptionsCreateFrom(CsSchedulerOptions* source);

// Both settings are always stored. Restore keeps the default for a member that is missing or invalid.
New<PbStore> csSchedulerOptionsStore(CsSchedulerOptions* opt);
New<CsSchedulerOptions> csSchedulerOptionsRestore(PbStore* store);

// Setting a number below 1 ends the process.
int64_t csSchedulerOptionsEvents(CsSchedulerOptions* opt);
void csSchedulerOptionsSetEvents(Ref<CsSchedulerOptions>* opt, int64_t events);

// One of CS_SCHEDULER_INTERVAL_*; setting another number ends the process.
int64_t csSchedulerOptionsInterval(CsSchedulerOptions* opt);
void csSchedulerOptionsSetInterval(Ref<CsSchedulerOptions>* opt, int64_t iv);
}
