#include "dbg/dbg_statistics.h"
#include "dbg/dbg_totals.h"

struct DbgStatistics : pb::Object<DbgStatistics, dbg___sort_DBG_STATISTICS> {
    Ref<PbVector> modules = pbVectorCreate();
    dbg::Totals totals;

    void add(DbgStatisticsModule* module) {
        pbVectorAppendObj(&modules, dbgStatisticsModuleObj(module));
        totals.add({dbgStatisticsModuleObjects(module), dbgStatisticsModuleObjectSize(module),
                    dbgStatisticsModuleAllocationSize(module)});
    }
};

PB_DEFINE_TYPE(DbgStatistics, dbgStatistics, dbg, DBG_STATISTICS);

New<DbgStatistics> dbgStatisticsCreate() {
    Ref<DbgStatistics> statistics = pb::make<DbgStatistics>();
    for (PbModule* module : pb::elements<PbModule>(pbRuntimeModulesVector()))
        statistics->add(Ref(dbgStatisticsModuleCreate(module)));
    return statistics;
}

New<PbStore> dbgStatisticsStore(DbgStatistics* statistics) {
    PB_CHECK( statistics );
    Ref<PbStore> store = pbStoreCreate();
    statistics->totals.putInto(&store);
    pb::put(&store, "modules", Ref(pb::storeEach(statistics->modules, dbgStatisticsModuleStore)));
    return store;
}

New<DbgStatistics> dbgStatisticsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<DbgStatistics> statistics = pb::make<DbgStatistics>();
    statistics->totals.takeFrom(store);
    statistics->modules = dbg::restoreRecords(store, "modules", dbgStatisticsModuleTryRestore, dbgStatisticsModuleName);
    return statistics;
}

int64_t dbgStatisticsModulesLength(DbgStatistics* statistics) {
    PB_CHECK( statistics );
    return pbVectorLength(statistics->modules);
}

New<DbgStatisticsModule> dbgStatisticsModuleAt(DbgStatistics* statistics, int64_t index) {
    PB_CHECK( statistics );
    return pb::from<DbgStatisticsModule>(pbVectorObjAt(statistics->modules, index));
}

PB_GET(dbgStatistics, statistics, ModulesVector, modules);
PB_GET(dbgStatistics, statistics, Objects, totals.objects);
PB_GET(dbgStatistics, statistics, ObjectSize, totals.objectSize);
PB_GET(dbgStatistics, statistics, AllocationSize, totals.allocationSize);
