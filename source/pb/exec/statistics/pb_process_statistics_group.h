// The figures of several processes added up. Latency is the time from the scheduling of a process to the start of its
// run, and runtime the length of a run, both in milliseconds.
//
// A value: any thread may read it, and Accumulate first copies one that is shared. A null argument aborts the program.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_interval.h"

extern "C" {
PB_TYPE(PbProcessStatisticsGroup, pbProcessStatisticsGroup, pb, PB_PROCESS_STATISTICS_GROUP);
New<PbProcessStatisticsGroup> pbProcessStatisticsGroupCreate();  // all figures are 0

// A negative figure, or a maximum above its total, aborts the program. TryRestore returns null for these, and when a
// figure is missing.
New<PbProcessStatisticsGroup> pb___ProcessStatisticsGroupCreate(int64_t count, int64_t executions, int64_t latencyTotal,
                                                                int64_t latencyMax, int64_t runtimeTotal,
                                                                int64_t runtimeMax);
New<PbProcessStatisticsGroup> pbProcessStatisticsGroupCreateFrom(PbProcessStatisticsGroup* source);
New<PbStore> pbProcessStatisticsGroupStore(PbProcessStatisticsGroup* group);
New<PbProcessStatisticsGroup> pbProcessStatisticsGroupTryRestore(PbStore* store);

// The count is that of processes. Averages are per run, rounded down, and 0 without runs.
int64_t pbProcessStatisticsGroupCount(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupExecutions(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupLatencyTotal(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupLatencyMax(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupLatencyAverage(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupRuntimeTotal(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupRuntimeMax(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupRuntimeAverage(PbProcessStatisticsGroup* group);

// Adds one process with the figures of the interval. Sums stop at PB_INT_MAX.
void pbProcessStatisticsGroupAccumulate(Ref<PbProcessStatisticsGroup>* group, PbProcessStatisticsInterval* interval);
}
