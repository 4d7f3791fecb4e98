#include "pb/exec/statistics/pb_process_stats.h"
#include <algorithm>
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"

void pb___ExecProcessStatsInitialize(PbProcessStats* stats) { pb___ExecProcessStatsReset(stats); }

void pb___ExecProcessStatsFinalize(PbProcessStats* stats) { pb___ExecProcessStatsReset(stats); }

void pb___ExecProcessStatsReset(PbProcessStats* stats) {
    PB_CHECK( stats );
    *stats = {};
}

void pb___ExecProcessStatsCopy(PbProcessStats* stats, const PbProcessStats* source) {
    PB_CHECK( stats );
    PB_CHECK( source );
    *stats = *source;
}

void pb___ExecProcessStatsUpdate(PbProcessStats* stats, int64_t latency, int64_t runtime) {
    PB_CHECK( latency >= 0 );
    PB_CHECK( runtime >= 0 );
    PbProcessStats run = {1, latency, latency, runtime, runtime};
    pb___ExecProcessStatsAccumulate(stats, &run);
}

void pb___ExecProcessStatsAccumulate(PbProcessStats* stats, const PbProcessStats* source) {
    PB_CHECK( stats );
    PB_CHECK( source );
    stats->executions = pbIntAddSaturating(stats->executions, source->executions);
    stats->latencyTotal = pbIntAddSaturating(stats->latencyTotal, source->latencyTotal);
    stats->latencyMax = std::max(stats->latencyMax, source->latencyMax);
    stats->runtimeTotal = pbIntAddSaturating(stats->runtimeTotal, source->runtimeTotal);
    stats->runtimeMax = std::max(stats->runtimeMax, source->runtimeMax);
}
