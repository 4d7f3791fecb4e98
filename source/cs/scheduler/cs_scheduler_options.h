// How many events a scheduler lets happen.
#pragma once
#include "cs/scheduler/cs_scheduler_interval.h"

struct PbStore;

extern "C" {
PB_TYPE(CsSchedulerOptions, csSchedulerOptions, cs, CS_SCHEDULER_OPTIONS);
New<CsSchedulerOptions> csSchedulerOptionsCreate();
New<CsSchedulerOptions> csSchedulerOptionsCreateFrom(CsSchedulerOptions* source);
New<PbStore> csSchedulerOptionsStore(CsSchedulerOptions* opt);
New<CsSchedulerOptions> csSchedulerOptionsRestore(PbStore* store);

int64_t csSchedulerOptionsEvents(CsSchedulerOptions* opt);
void csSchedulerOptionsSetEvents(CsSchedulerOptions** opt, int64_t events);
int64_t csSchedulerOptionsInterval(CsSchedulerOptions* opt);
void csSchedulerOptionsSetInterval(CsSchedulerOptions** opt, int64_t iv);
}
