// Has one event at a time scheduled: the update signal is asserted when its time has come.
#pragma once
#include "cs/scheduler/cs_scheduler.h"
#include "cs/scheduler/cs_scheduler_schedule_flags.h"

extern "C" {
PB_TYPE(CsSchedulerClient, csSchedulerClient, cs, CS_SCHEDULER_CLIENT);
New<CsSchedulerClient> csSchedulerClientCreate(CsScheduler* sched, TrAnchor* optionalAnchor);
void csSchedulerClientTraceCompleteAnchor(CsSchedulerClient* client, TrAnchor* anchor);
New<CsScheduler> csSchedulerClientScheduler(CsSchedulerClient* client);

// In so many milliseconds from now, or so many earlier or later than that. False when no slot is free.
int csSchedulerClientTrySchedule(CsSchedulerClient* client, int64_t flags, int64_t milliseconds,
                                 int64_t millisecondsEarlier, int64_t millisecondsLater);
void csSchedulerClientUnschedule(CsSchedulerClient* client);
int csSchedulerClientScheduled(CsSchedulerClient* client);
void csSchedulerClientUpdateAddSignalable(CsSchedulerClient* client, PbSignalable* signalable);
void csSchedulerclientUpdateDelSignalable(CsSchedulerClient* client, PbSignalable* signalable);  // with a small c

PB_TYPE(CsSchedulerClientImp, cs___SchedulerClientImp, cs, CS___SCHEDULER_CLIENT_IMP);
}
