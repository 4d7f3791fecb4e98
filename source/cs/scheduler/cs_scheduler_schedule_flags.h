// The flags of csSchedulerClientTrySchedule. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

// If no slot is free, the event gets a random time within its limits, and no slot.
constexpr int64_t CS_SCHEDULER_SCHEDULE_FLAG_FORCE = 1;

extern "C" {
// Clears unknown bits.
int64_t csSchedulerScheduleFlagsNormalize(int64_t flags);

int64_t csSchedulerScheduleFlagsFromString(PbString* pbs);
New<PbString> csSchedulerScheduleFlagsToString(int64_t flags);
void cs___SchedulerScheduleFlagsStartup();
void cs___SchedulerScheduleFlagsShutdown();
}
