// The figures of several processes together. Times are in milliseconds.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_interval.h"

extern "C" {
PB_TYPE(PbProcessStatisticsGroup, pbProcessStatisticsGroup, pb, PB_PROCESS_STATISTICS_GROUP);
New<PbProcessStatisticsGroup> pbProcessStatisticsGroupCreate();
New<PbProcessStatisticsGroup> pb___ProcessStatisticsGroupCreate(int64_t count, int64_t executions, int64_t latencyTotal,
                                                                int64_t latencyMax, int64_t runtimeTotal,
                                                                int64_t runtimeMax);
New<PbProcessStatisticsGroup> pbProcessStatisticsGroupCreateFrom(PbProcessStatisticsGroup* source);
New<PbStore> pbProcessStatisticsGroupStore(PbProcessStatisticsGroup* group);
New<PbProcessStatisticsGroup> pbProcessStatisticsGroupTryRestore(PbStore* store);

int64_t pbProcessStatisticsGroupCount(PbProcessStatisticsGroup* group);  // of processes
int64_t pbProcessStatisticsGroupExecutions(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupLatencyTotal(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupLatencyMax(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupLatencyAverage(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupRuntimeTotal(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupRuntimeMax(PbProcessStatisticsGroup* group);
int64_t pbProcessStatisticsGroupRuntimeAverage(PbProcessStatisticsGroup* group);
void pbProcessStatisticsGroupAccumulate(PbProcessStatisticsGroup** group, PbProcessStatisticsInterval* interval);
}
