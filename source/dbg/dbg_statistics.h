// The living objects of the whole process at a moment: those of each module, and their sums. It never changes, so any
// thread may read it. A sum stops at PB_INT_MAX.
#pragma once
#include "dbg/dbg_statistics_module.h"

extern "C" {
// The function dbgStatisticsSort gives the sort of this type. That of DbgStatisticsSort is dbgStatisticsSortSort.
PB_TYPE(DbgStatistics, dbgStatistics, dbg, DBG_STATISTICS);
New<DbgStatistics> dbgStatisticsCreate();  // outside any lock; the modules in the order of their loading

// Restoring never gives null. It orders the modules by name, keeps the first of each name, and takes the sums as they
// are stored.
New<PbStore> dbgStatisticsStore(DbgStatistics* statistics);
New<DbgStatistics> dbgStatisticsRestore(PbStore* store);

int64_t dbgStatisticsModulesLength(DbgStatistics* statistics);
New<PbVector> dbgStatisticsModulesVector(DbgStatistics* statistics);
New<DbgStatisticsModule> dbgStatisticsModuleAt(DbgStatistics* statistics, int64_t index);
int64_t dbgStatisticsObjects(DbgStatistics* statistics);
int64_t dbgStatisticsObjectSize(DbgStatistics* statistics);
int64_t dbgStatisticsAllocationSize(DbgStatistics* statistics);
}
