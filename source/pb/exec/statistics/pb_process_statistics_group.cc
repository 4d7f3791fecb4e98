/*
 * Adds up the run figures of several processes in six counters. A group starts from zeros, from
 * six given figures or from a store, and Accumulate then adds one interval at a time. Creation and
 * restore both insist that no figure is negative and no maximum exceeds its total. The averages
 * are not kept but worked out from the totals when asked for.
 */
#include "pb/exec/statistics/pb_process_statistics_group.h"
#include "pb/base/store/pb_store.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

// The count goes up once per added interval, the executions by the runs in it: two processes with
// 3 and 5 runs give count 2 and executions 8.
struct PbProcessStatisticsGroup : pb::Object<PbProcessStatisticsGroup, pb___sort_PB_PROCESS_STATISTICS_GROUP> {
    int64_t count = 0;
    int64_t executions = 0;
    int64_t latencyTotal = 0;
    int64_t latencyMax = 0;
    int64_t runtimeTotal = 0;
    int64_t runtimeMax = 0;
};

PB_DEFINE_TYPE(PbProcessStatisticsGroup, pbProcessStatisticsGroup, pb, PB_PROCESS_STATISTICS_GROUP);

New<PbProcessStatisticsGroup> pbProcessStatisticsGroupCreate() { return pb::make<PbProcessStatisticsGroup>(); }

New<PbProcessStatisticsGroup> pb___ProcessStatisticsGroupCreate(int64_t count, int64_t executions, int64_t latencyTotal,
                                                                int64_t latencyMax, int64_t runtimeTotal,
                                                                int64_t runtimeMax) {
    PB_CHECK( count >= 0 );
    PB_CHECK( executions >= 0 );
    PB_CHECK( latencyTotal >= 0 );
    // A maximum is one of the addends of its total, and none of them is negative, so it cannot be
    // the larger.
    PB_CHECK( latencyMax >= 0 && latencyMax <= latencyTotal );
    PB_CHECK( runtimeTotal >= 0 );
    PB_CHECK( runtimeMax >= 0 && runtimeMax <= runtimeTotal );
    Ref<PbProcessStatisticsGroup> group = pb::make<PbProcessStatisticsGroup>();
    group->count = count;
    group->executions = executions;
    group->latencyTotal = latencyTotal;
    group->latencyMax = latencyMax;
    group->runtimeTotal = runtimeTotal;
    group->runtimeMax = runtimeMax;
    return group;
}

New<PbProcessStatisticsGroup> pbProcessStatisticsGroupCreateFrom(PbProcessStatisticsGroup* source) {
    PB_CHECK( source );
    return pb::make<PbProcessStatisticsGroup>(*source);
}

// Store and TryRestore both walk this table. A figure added here becomes required, so stores
// written without it no longer restore.
static constexpr struct {
    const char* key;
    int64_t PbProcessStatisticsGroup::*member;
} members[] = {
    {"count", &PbProcessStatisticsGroup::count},
    {"executions", &PbProcessStatisticsGroup::executions},
    {"latencyTotal", &PbProcessStatisticsGroup::latencyTotal},
    {"latencyMax", &PbProcessStatisticsGroup::latencyMax},
    {"runtimeTotal", &PbProcessStatisticsGroup::runtimeTotal},
    {"runtimeMax", &PbProcessStatisticsGroup::runtimeMax},
};

New<PbStore> pbProcessStatisticsGroupStore(PbProcessStatisticsGroup* group) {
    PB_CHECK( group );
    Ref<PbStore> store = pbStoreCreate();
    for (auto& [key, member] : members) pb::put(&store, key, group->*member);
    return store;
}

New<PbProcessStatisticsGroup> pbProcessStatisticsGroupTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessStatisticsGroup> group = pb::make<PbProcessStatisticsGroup>();
    // A missing figure fails the restore; the zero from the struct does not stand in for it.
    for (auto& [key, member] : members)
        if (!pb::read(store, key, group->*member) || group->*member < 0) return nullptr;
    // Compares the pairs after the loop, when both halves have been read whatever the order of the
    // table.
    if (group->latencyMax > group->latencyTotal || group->runtimeMax > group->runtimeTotal) return nullptr;
    return group;
}

PB_GET(pbProcessStatisticsGroup, group, Count, count);
PB_GET(pbProcessStatisticsGroup, group, Executions, executions);
PB_GET(pbProcessStatisticsGroup, group, LatencyTotal, latencyTotal);
PB_GET(pbProcessStatisticsGroup, group, LatencyMax, latencyMax);
PB_GET(pbProcessStatisticsGroup, group, RuntimeTotal, runtimeTotal);
PB_GET(pbProcessStatisticsGroup, group, RuntimeMax, runtimeMax);

int64_t pbProcessStatisticsGroupLatencyAverage(PbProcessStatisticsGroup* group) {
    PB_CHECK( group );
    // The test avoids a division by zero in a group whose processes have not run yet.
    return group->executions ? group->latencyTotal / group->executions : 0;
}

int64_t pbProcessStatisticsGroupRuntimeAverage(PbProcessStatisticsGroup* group) {
    PB_CHECK( group );
    // Divides by runs, not by processes: 100 ms over 8 runs of 2 processes give 12, not 50.
    return group->executions ? group->runtimeTotal / group->executions : 0;
}

void pbProcessStatisticsGroupAccumulate(Ref<PbProcessStatisticsGroup>* group, PbProcessStatisticsInterval* interval) {
    PB_CHECK( interval );
    // PB_EDIT copies a shared group first, so all six changes go to an object that other holders
    // do not see.
    PbProcessStatisticsGroup& sum = PB_EDIT( group );
    // Goes up even if the interval has no runs.
    sum.count = pbIntAddSaturating(sum.count, 1);
    sum.executions = pbIntAddSaturating(sum.executions, pbProcessStatisticsIntervalExecutions(interval));
    // A plain sum could overflow, which is undefined for signed integers. A total that has stopped
    // at PB_INT_MAX is still no smaller than its maximum.
    sum.latencyTotal = pbIntAddSaturating(sum.latencyTotal, pbProcessStatisticsIntervalLatencyTotal(interval));
    // The largest single latency, not a sum: total 30 and maximum 20, joined by an interval with
    // 25 and 25, become 55 and 25.
    sum.latencyMax = pbIntMax(sum.latencyMax, pbProcessStatisticsIntervalLatencyMax(interval));
    sum.runtimeTotal = pbIntAddSaturating(sum.runtimeTotal, pbProcessStatisticsIntervalRuntimeTotal(interval));
    sum.runtimeMax = pbIntMax(sum.runtimeMax, pbProcessStatisticsIntervalRuntimeMax(interval));
}
