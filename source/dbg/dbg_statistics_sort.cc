#include "dbg/dbg_statistics_sort.h"
#include "dbg/dbg_totals.h"

struct DbgStatisticsSort : pb::Object<DbgStatisticsSort, dbg___sort_DBG_STATISTICS_SORT> {
    Ref<PbString> name;
    dbg::Totals totals;
};

PB_DEFINE_TYPE(DbgStatisticsSort, dbgStatisticsSort, dbg, DBG_STATISTICS_SORT);

New<DbgStatisticsSort> dbgStatisticsSortCreate(PbSort* sort) {
    PB_CHECK( sort );
    Ref<PbString> name = pbSortName(sort);
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    Ref<DbgStatisticsSort> statistics = pb::make<DbgStatisticsSort>();
    statistics->name = name;

    Ref<PbVector> objects = pbSortSnapshot(sort);
    if (!objects) return statistics;
    for (PbObj* object : pb::elements(objects))
        statistics->totals.add({1, pb___ObjDbgObjectSize(object), pb___ObjDbgAllocationSize(object)});
    return statistics;
}

New<PbStore> dbgStatisticsSortStore(DbgStatisticsSort* statistics) {
    PB_CHECK( statistics );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "name", statistics->name);
    statistics->totals.putInto(&store);
    return store;
}

New<DbgStatisticsSort> dbgStatisticsSortTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> name = pbStoreValueCstr(store, "name", -1);
    if (!name || !pbNameUpperCaseOk(name, PB_TRUE)) return nullptr;

    Ref<DbgStatisticsSort> statistics = pb::make<DbgStatisticsSort>();
    statistics->name = name;
    statistics->totals.takeFrom(store);
    return statistics;
}

PB_GET(dbgStatisticsSort, statistics, Name, name);
PB_GET(dbgStatisticsSort, statistics, Objects, totals.objects);
PB_GET(dbgStatisticsSort, statistics, ObjectSize, totals.objectSize);
PB_GET(dbgStatisticsSort, statistics, AllocationSize, totals.allocationSize);
