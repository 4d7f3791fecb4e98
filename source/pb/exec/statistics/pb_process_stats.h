// The counters that a process keeps of its runs. Times are in milliseconds, and sums stop at PB_INT_MAX. This is a
// plain struct, which its owner guards. A null pointer aborts the program.
#pragma once
#include <cstdint>

struct PbProcessStats {
    int64_t executions;
    int64_t latencyTotal;  // from the schedule to the start of a run
    int64_t latencyMax;
    int64_t runtimeTotal;
    int64_t runtimeMax;
};

extern "C" {
// These three set all counters to 0.
void pb___ExecProcessStatsInitialize(PbProcessStats* stats);
void pb___ExecProcessStatsFinalize(PbProcessStats* stats);
void pb___ExecProcessStatsReset(PbProcessStats* stats);

void pb___ExecProcessStatsCopy(PbProcessStats* stats, const PbProcessStats* source);

// Counts one run. A negative time aborts the program.
void pb___ExecProcessStatsUpdate(PbProcessStats* stats, int64_t latency, int64_t runtime);

// Adds the runs of the source.
void pb___ExecProcessStatsAccumulate(PbProcessStats* stats, const PbProcessStats* source);
}
