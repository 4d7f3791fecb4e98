// The unit of the number "events" in the options of a scheduler. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND,  // at most one, whatever the number is
    CS_SCHEDULER_INTERVAL_EVENTS_PER_SECOND,
    CS_SCHEDULER_INTERVAL_EVENTS_PER_MINUTE,
    CS_SCHEDULER_INTERVAL_EVENTS_PER_HOUR,
    CS_SCHEDULER_INTERVAL_MILLISECONDS_PER_EVENT,
    CS_SCHEDULER_INTERVAL_SECONDS_PER_EVENT,
    CS_SCHEDULER_INTERVAL_MINUTES_PER_EVENT,
    CS_SCHEDULER_INTERVAL_HOURS_PER_EVENT,
};

constexpr bool CS_SCHEDULER_INTERVAL_OK(int64_t iv) { return iv >= 0 && iv <= CS_SCHEDULER_INTERVAL_HOURS_PER_EVENT; }

extern "C" {
// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t csSchedulerIntervalFromString(PbString* pbs);
New<PbString> csSchedulerIntervalToString(int64_t iv);
void cs___SchedulerIntervalStartup();
void cs___SchedulerIntervalShutdown();
}
