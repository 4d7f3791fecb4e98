// The counters of a process's runs. Times are in milliseconds.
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
void pb___ExecProcessStatsInitialize(PbProcessStats* stats);
void pb___ExecProcessStatsFinalize(PbProcessStats* stats);
void pb___ExecProcessStatsReset(PbProcessStats* stats);
void pb___ExecProcessStatsCopy(PbProcessStats* stats, const PbProcessStats* source);
void pb___ExecProcessStatsUpdate(PbProcessStats* stats, int64_t latency, int64_t runtime);
void pb___ExecProcessStatsAccumulate(PbProcessStats* stats, const PbProcessStats* source);
}
