// A timer whose times a scheduler chooses. It has one event at a time, and holds its scheduler. Freeing the client
// cancels the event. Any thread may call.
#pragma once
#include "cs/scheduler/cs_scheduler.h"
#include "cs/scheduler/cs_scheduler_schedule_flags.h"

extern "C" {
PB_TYPE(CsSchedulerClient, csSchedulerClient, cs, CS_SCHEDULER_CLIENT);
New<CsSchedulerClient> csSchedulerClientCreate(CsScheduler* sched, TrAnchor* optionalAnchor);
void csSchedulerClientTraceCompleteAnchor(CsSchedulerClient* client, TrAnchor* anchor);
New<CsScheduler> csSchedulerClientScheduler(CsSchedulerClient* client);

// Schedules the event for so many milliseconds from now, in place of an earlier one. If that slot is taken, the nearest
// free slot up to millisecondsEarlier before it is chosen, or else up to millisecondsLater after it.
//
// Returns false if none is free and the flags lack CS_SCHEDULER_SCHEDULE_FLAG_FORCE. An earlier event then stays as it
// is. A negative time, millisecondsEarlier above milliseconds, and an overflow of milliseconds + millisecondsLater end
// the process.
int csSchedulerClientTrySchedule(CsSchedulerClient* client, int64_t flags, int64_t milliseconds,
                                 int64_t millisecondsEarlier, int64_t millisecondsLater);
void csSchedulerClientUnschedule(CsSchedulerClient* client);

// Whether an event is waiting for its time.
int csSchedulerClientScheduled(CsSchedulerClient* client);

// One wake-up, when the time of the event has come. Callers know the second function by this spelling, with a small c.
void csSchedulerClientUpdateAddSignalable(CsSchedulerClient* client, PbSignalable* signalable);
void csSchedulerclientUpdateDelSignalable(CsSchedulerClient* client, PbSignalable* signalable);

PB_TYPE(CsSchedulerClientImp, cs___SchedulerClientImp, cs, CS___SCHEDULER_CLIENT_IMP);
}
