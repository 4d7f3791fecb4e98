#include "dbg/dbg_statistics_module.h"
#include "dbg/dbg_totals.h"

struct DbgStatisticsModule : pb::Object<DbgStatisticsModule, dbg___sort_DBG_STATISTICS_MODULE> {
    Ref<PbString> name;
    Ref<PbVector> sorts = pbVectorCreate();
    dbg::Totals totals;

    void add(DbgStatisticsSort* sort) {
        pbVectorAppendObj(&sorts, dbgStatisticsSortObj(sort));
        totals.add(
            {dbgStatisticsSortObjects(sort), dbgStatisticsSortObjectSize(sort), dbgStatisticsSortAllocationSize(sort)});
    }
};

PB_DEFINE_TYPE(DbgStatisticsModule, dbgStatisticsModule, dbg, DBG_STATISTICS_MODULE);

// One sort after the other: a snapshot of all objects at once could hold millions of references.
New<DbgStatisticsModule> dbgStatisticsModuleCreate(PbModule* module) {
    PB_CHECK( module );
    Ref<PbString> name = pbModuleName(module);
    PB_CHECK( pbModuleNameOk( name ) );
    Ref<DbgStatisticsModule> statistics = pb::make<DbgStatisticsModule>();
    statistics->name = name;

    Ref<PbVector> sorts = pbModuleSnapshotSorts(module);
    if (!sorts) return statistics;
    for (PbSort* sort : pb::elements<PbSort>(sorts)) statistics->add(Ref(dbgStatisticsSortCreate(sort)));
    return statistics;
}

New<PbStore> dbgStatisticsModuleStore(DbgStatisticsModule* statistics) {
    PB_CHECK( statistics );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "name", statistics->name);
    statistics->totals.putInto(&store);
    pb::put(&store, "sorts", Ref(pb::storeEach(statistics->sorts, dbgStatisticsSortStore)));
    return store;
}

New<DbgStatisticsModule> dbgStatisticsModuleTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> name = pbStoreValueCstr(store, "name", -1);
    if (!name || !pbModuleNameOk(name)) return nullptr;

    Ref<DbgStatisticsModule> statistics = pb::make<DbgStatisticsModule>();
    statistics->name = name;
    statistics->totals.takeFrom(store);
    statistics->sorts = dbg::restoreRecords(store, "sorts", dbgStatisticsSortTryRestore, dbgStatisticsSortName);
    return statistics;
}

int64_t dbgStatisticsModuleSortsLength(DbgStatisticsModule* statistics) {
    PB_CHECK( statistics );
    return pbVectorLength(statistics->sorts);
}

New<DbgStatisticsSort> dbgStatisticsModuleSortAt(DbgStatisticsModule* statistics, int64_t index) {
    PB_CHECK( statistics );
    return pb::from<DbgStatisticsSort>(pbVectorObjAt(statistics->sorts, index));
}

PB_GET(dbgStatisticsModule, statistics, Name, name);
PB_GET(dbgStatisticsModule, statistics, SortsVector, sorts);
PB_GET(dbgStatisticsModule, statistics, Objects, totals.objects);
PB_GET(dbgStatisticsModule, statistics, ObjectSize, totals.objectSize);
PB_GET(dbgStatisticsModule, statistics, AllocationSize, totals.allocationSize);
