// The figures of one process over a span of time. Times are in milliseconds.
#pragma once
#include "pb/exec/statistics/pb_process_stats.h"
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(PbProcessStatisticsInterval, pbProcessStatisticsInterval, pb, PB_PROCESS_STATISTICS_INTERVAL);
New<PbProcessStatisticsInterval> pb___ProcessStatisticsIntervalCreate(int64_t beginTimestamp, int64_t endTimestamp,
                                                                      int64_t executions, int64_t latencyTotal,
                                                                      int64_t latencyMax, int64_t runtimeTotal,
                                                                      int64_t runtimeMax);
New<PbProcessStatisticsInterval> pb___ProcessStatisticsIntervalCreateWithStats(int64_t beginTimestamp,
                                                                               int64_t endTimestamp,
                                                                               const PbProcessStats* stats);
New<PbStore> pbProcessStatisticsIntervalStore(PbProcessStatisticsInterval* interval);
New<PbProcessStatisticsInterval> pbProcessStatisticsIntervalTryRestore(PbStore* store);

int64_t pbProcessStatisticsIntervalBeginTimestamp(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalEndTimestamp(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalExecutions(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalExecutionsPerSecond(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalLatencyTotal(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalLatencyMax(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalLatencyAverage(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalRuntimeTotal(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalRuntimeMax(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalRuntimeAverage(PbProcessStatisticsInterval* interval);
}
