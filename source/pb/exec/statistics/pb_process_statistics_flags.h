// What a query of the process statistics returns; pb_process_statistics_family.h explains the groups. A flag that ends
// in _RESET_RESET makes the figures "since reset" begin anew after they have been read. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_PROCESS_STATISTICS_FLAG_FAMILIES = 1,  // needed by all others
    PB_PROCESS_STATISTICS_FLAG_GROUP_PAST = 2,
    PB_PROCESS_STATISTICS_FLAG_GROUP_PAST_SINCE_RESET = 4,
    PB_PROCESS_STATISTICS_FLAG_GROUP_PAST_SINCE_RESET_RESET = 8,
    PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_CREATION = 16,
    PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET = 32,
    PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET_RESET = 64,
    PB_PROCESS_STATISTICS_FLAG_PROCESSES = 128,
    PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_CREATION = 256,
    PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET = 512,
    PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET_RESET = 1024,
};

namespace pb {
constexpr int64_t allProcessStatisticsFlags = 2 * PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET_RESET - 1;
}

extern "C" {
// Clears unknown bits, and flags that lack what they need: a reset needs the figures that it resets, and an interval
// needs PB_PROCESS_STATISTICS_FLAG_PROCESSES.
int64_t pbProcessStatisticsFlagsNormalize(int64_t flags);

// The text is the names, joined by "|". Both normalize the flags; unknown names are ignored.
int64_t pbProcessStatisticsFlagsFromString(PbString* pbs);
New<PbString> pbProcessStatisticsFlagsToString(int64_t flags);

void pb___ProcessStatisticsFlagsStartup();
void pb___ProcessStatisticsFlagsShutdown();
}
