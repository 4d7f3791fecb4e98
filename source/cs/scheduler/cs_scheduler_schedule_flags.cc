/*
 * Names the flag for text conversion and clears the other bits: 5 becomes 1.
 */
#include "cs/scheduler/cs_scheduler_schedule_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(cs, SchedulerScheduleFlags, PB_NAME(CS_SCHEDULER_SCHEDULE_FLAG_FORCE));

int64_t csSchedulerScheduleFlagsNormalize(int64_t flags) { return flags & CS_SCHEDULER_SCHEDULE_FLAG_FORCE; }
