#include "cs/cs.h"

// Names, which living objects need to the end.
static constexpr pb::Step names[] = {
    {cs___StatusReporterStartup, cs___StatusReporterShutdown},
    {cs___StatusItemTypeStartup, cs___StatusItemTypeShutdown},
    {cs___ConditionRulesetOperatorStartup, cs___ConditionRulesetOperatorShutdown},
    {cs___ConditionRuleOperatorStartup, cs___ConditionRuleOperatorShutdown},
    {cs___SchedulerIntervalStartup, cs___SchedulerIntervalShutdown},
    {cs___SchedulerScheduleFlagsStartup, cs___SchedulerScheduleFlagsShutdown},
};
PB_MODULE(cs, "Configuration and Status", "6.0", "pb rfc tr", "marovex db jvm ldap misc usr", pb::startup<names>,
          nullptr, nullptr, pb::shutdown<names>);
