// How an event is scheduled.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t CS_SCHEDULER_SCHEDULE_FLAG_FORCE = 1;  // at some time within its limits when no slot is free

extern "C" {
int64_t csSchedulerScheduleFlagsNormalize(int64_t flags);
int64_t csSchedulerScheduleFlagsFromString(PbString* pbs);
New<PbString> csSchedulerScheduleFlagsToString(int64_t flags);
void cs___SchedulerScheduleFlagsStartup();
void cs___SchedulerScheduleFlagsShutdown();
}
