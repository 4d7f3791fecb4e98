// The figures of one process over a span of time. Latency is the time from the scheduling of the process to the start
// of its run, and runtime the length of a run. All times are in milliseconds, and timestamps on the clock of
// pbTimestamp().
//
// It never changes, so any thread may read it. A null argument aborts the program.
#pragma once
#include "pb/exec/statistics/pb_process_stats.h"
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(PbProcessStatisticsInterval, pbProcessStatisticsInterval, pb, PB_PROCESS_STATISTICS_INTERVAL);

// A negative figure, or a maximum above its total, aborts the program. TryRestore returns null for these, and when a
// figure is missing.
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

// An interval that is shorter than a second counts as one second.
int64_t pbProcessStatisticsIntervalExecutionsPerSecond(PbProcessStatisticsInterval* interval);

// Averages are per run, rounded down, and 0 without runs.
int64_t pbProcessStatisticsIntervalLatencyTotal(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalLatencyMax(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalLatencyAverage(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalRuntimeTotal(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalRuntimeMax(PbProcessStatisticsInterval* interval);
int64_t pbProcessStatisticsIntervalRuntimeAverage(PbProcessStatisticsInterval* interval);
}
