// Spreads the events of its clients (cs_scheduler_client.h) over time. Time is cut into slots, whose length follows
// from the options, and each slot is given to one event at most. Any thread may call.
#pragma once
#include "cs/scheduler/cs_scheduler_options.h"

struct CsSchedulerClientImp;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(CsScheduler, csScheduler, cs, CS_SCHEDULER);
New<CsScheduler> csSchedulerCreate(CsSchedulerOptions* opt, TrAnchor* optionalAnchor);
void csSchedulerTraceCompleteAnchor(CsScheduler* sched, TrAnchor* anchor);

// New options take effect a moment later. If they change the length of a slot, all reservations are forgotten; the
// events that are scheduled still happen.
New<CsSchedulerOptions> csSchedulerOptions(CsScheduler* sched);
void csSchedulerSetOptions(CsScheduler* sched, CsSchedulerOptions* opt);

// One wake-up, the next time options are set.
void csSchedulerUpdateAddSignalable(CsScheduler* sched, PbSignalable* signalable);
void csSchedulerUpdateDelSignalable(CsScheduler* sched, PbSignalable* signalable);

// The scheduler's side of csSchedulerClientTrySchedule. Returns the time of the event on the clock of pbTimestamp(), or
// -1, and then the client keeps its earlier reservation.
int64_t cs___SchedulerSchedulerClientImpTrySchedule(CsScheduler* sched, CsSchedulerClientImp* clientImp, int64_t flags,
                                                    int64_t milliseconds, int64_t millisecondsEarlier,
                                                    int64_t millisecondsLater);
void cs___SchedulerSchedulerClientImpUnschedule(CsScheduler* sched, CsSchedulerClientImp* clientImp);

PB_TYPE(CsSchedulerImp, cs___SchedulerImp, cs, CS___SCHEDULER_IMP);

// These register the sort as configurable, and take that back.
void cs___SchedulerCsStartup();
void cs___SchedulerCsShutdown();
}
