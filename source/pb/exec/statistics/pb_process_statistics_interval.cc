#include "pb/exec/statistics/pb_process_statistics_interval.h"
#include <algorithm>
#include "pb/base/store/pb_store.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

struct PbProcessStatisticsInterval : pb::Object<PbProcessStatisticsInterval, pb___sort_PB_PROCESS_STATISTICS_INTERVAL> {
    int64_t beginTimestamp = -1;
    int64_t endTimestamp = -1;
    int64_t executions = -1;
    int64_t latencyTotal = -1;
    int64_t latencyMax = -1;
    int64_t runtimeTotal = -1;
    int64_t runtimeMax = -1;
};

PB_DEFINE_TYPE(PbProcessStatisticsInterval, pbProcessStatisticsInterval, pb, PB_PROCESS_STATISTICS_INTERVAL);

New<PbProcessStatisticsInterval> pb___ProcessStatisticsIntervalCreate(int64_t beginTimestamp, int64_t endTimestamp,
                                                                      int64_t executions, int64_t latencyTotal,
                                                                      int64_t latencyMax, int64_t runtimeTotal,
                                                                      int64_t runtimeMax) {
    PB_CHECK( beginTimestamp >= 0 );
    PB_CHECK( endTimestamp >= 0 );
    PB_CHECK( executions >= 0 );
    PB_CHECK( latencyTotal >= 0 );
    PB_CHECK( latencyMax >= 0 && latencyMax <= latencyTotal );
    PB_CHECK( runtimeTotal >= 0 );
    PB_CHECK( runtimeMax >= 0 && runtimeMax <= runtimeTotal );
    Ref<PbProcessStatisticsInterval> interval = pb::make<PbProcessStatisticsInterval>();
    interval->beginTimestamp = beginTimestamp;
    interval->endTimestamp = endTimestamp;
    interval->executions = executions;
    interval->latencyTotal = latencyTotal;
    interval->latencyMax = latencyMax;
    interval->runtimeTotal = runtimeTotal;
    interval->runtimeMax = runtimeMax;
    return interval;
}

New<PbProcessStatisticsInterval> pb___ProcessStatisticsIntervalCreateWithStats(int64_t beginTimestamp,
                                                                               int64_t endTimestamp,
                                                                               const PbProcessStats* stats) {
    PB_CHECK( stats );
    return pb___ProcessStatisticsIntervalCreate(beginTimestamp, endTimestamp, stats->executions, stats->latencyTotal,
                                                stats->latencyMax, stats->runtimeTotal, stats->runtimeMax);
}

static constexpr struct {
    const char* key;
    int64_t PbProcessStatisticsInterval::*member;
} members[] = {
    {"beginTimestamp", &PbProcessStatisticsInterval::beginTimestamp},
    {"endTimestamp", &PbProcessStatisticsInterval::endTimestamp},
    {"executions", &PbProcessStatisticsInterval::executions},
    {"latencyTotal", &PbProcessStatisticsInterval::latencyTotal},
    {"latencyMax", &PbProcessStatisticsInterval::latencyMax},
    {"runtimeTotal", &PbProcessStatisticsInterval::runtimeTotal},
    {"runtimeMax", &PbProcessStatisticsInterval::runtimeMax},
};

New<PbStore> pbProcessStatisticsIntervalStore(PbProcessStatisticsInterval* interval) {
    PB_CHECK( interval );
    Ref<PbStore> store = pbStoreCreate();
    for (auto& [key, member] : members) pb::put(&store, key, interval->*member);
    return store;
}

New<PbProcessStatisticsInterval> pbProcessStatisticsIntervalTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessStatisticsInterval> interval = pb::make<PbProcessStatisticsInterval>();
    for (auto& [key, member] : members)
        if (!pb::read(store, key, interval->*member) || interval->*member < 0) return nullptr;
    if (interval->latencyMax > interval->latencyTotal || interval->runtimeMax > interval->runtimeTotal) return nullptr;
    return interval;
}

PB_GET(pbProcessStatisticsInterval, interval, BeginTimestamp, beginTimestamp);
PB_GET(pbProcessStatisticsInterval, interval, EndTimestamp, endTimestamp);
PB_GET(pbProcessStatisticsInterval, interval, Executions, executions);
PB_GET(pbProcessStatisticsInterval, interval, LatencyTotal, latencyTotal);
PB_GET(pbProcessStatisticsInterval, interval, LatencyMax, latencyMax);
PB_GET(pbProcessStatisticsInterval, interval, RuntimeTotal, runtimeTotal);
PB_GET(pbProcessStatisticsInterval, interval, RuntimeMax, runtimeMax);

int64_t pbProcessStatisticsIntervalExecutionsPerSecond(PbProcessStatisticsInterval* interval) {
    PB_CHECK( interval );
    int64_t duration = std::max<int64_t>(interval->endTimestamp - interval->beginTimestamp, 0);
    if (duration < 1000) return interval->executions;
    return pbIntAddSaturating(pbIntMulSaturating(interval->executions, 1000), 500) / duration;
}

int64_t pbProcessStatisticsIntervalLatencyAverage(PbProcessStatisticsInterval* interval) {
    PB_CHECK( interval );
    return interval->executions ? interval->latencyTotal / interval->executions : 0;
}

int64_t pbProcessStatisticsIntervalRuntimeAverage(PbProcessStatisticsInterval* interval) {
    PB_CHECK( interval );
    return interval->executions ? interval->runtimeTotal / interval->executions : 0;
}
