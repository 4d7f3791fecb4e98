// Spaces the events of its clients in time: at most one happens in each slot, whose length follows from the options.
#pragma once
#include "cs/scheduler/cs_scheduler_options.h"

struct CsSchedulerClientImp;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(CsScheduler, csScheduler, cs, CS_SCHEDULER);
New<CsScheduler> csSchedulerCreate(CsSchedulerOptions* opt, TrAnchor* optionalAnchor);
void csSchedulerTraceCompleteAnchor(CsScheduler* sched, TrAnchor* anchor);
New<CsSchedulerOptions> csSchedulerOptions(CsScheduler* sched);
void csSchedulerSetOptions(CsScheduler* sched, CsSchedulerOptions* opt);
void csSchedulerUpdateAddSignalable(CsScheduler* sched, PbSignalable* signalable);  // for the next options
void csSchedulerUpdateDelSignalable(CsScheduler* sched, PbSignalable* signalable);

// The time that the client is given, or -1.
int64_t cs___SchedulerSchedulerClientImpTrySchedule(CsScheduler* sched, CsSchedulerClientImp* clientImp, int64_t flags,
                                                    int64_t milliseconds, int64_t millisecondsEarlier,
                                                    int64_t millisecondsLater);
void cs___SchedulerSchedulerClientImpUnschedule(CsScheduler* sched, CsSchedulerClientImp* clientImp);

PB_TYPE(CsSchedulerImp, cs___SchedulerImp, cs, CS___SCHEDULER_IMP);
void cs___SchedulerCsStartup();
void cs___SchedulerCsShutdown();
}
