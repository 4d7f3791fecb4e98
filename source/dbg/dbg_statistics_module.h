// The living objects of one module at a moment: those of each sort that has any, and their sums. It never changes, so
// any thread may read it. A sum stops at PB_INT_MAX.
#pragma once
#include "dbg/dbg_statistics_sort.h"

struct PbVector;

extern "C" {
PB_TYPE(DbgStatisticsModule, dbgStatisticsModule, dbg, DBG_STATISTICS_MODULE);
New<DbgStatisticsModule> dbgStatisticsModuleCreate(PbModule* module);  // outside any lock

// Restoring gives null without a valid name. It orders the sorts by name, keeps the first of each name, and takes the
// sums as they are stored.
New<PbStore> dbgStatisticsModuleStore(DbgStatisticsModule* statistics);
New<DbgStatisticsModule> dbgStatisticsModuleTryRestore(PbStore* store);

New<PbString> dbgStatisticsModuleName(DbgStatisticsModule* statistics);
int64_t dbgStatisticsModuleSortsLength(DbgStatisticsModule* statistics);
New<PbVector> dbgStatisticsModuleSortsVector(DbgStatisticsModule* statistics);
New<DbgStatisticsSort> dbgStatisticsModuleSortAt(DbgStatisticsModule* statistics, int64_t index);
int64_t dbgStatisticsModuleObjects(DbgStatisticsModule* statistics);
int64_t dbgStatisticsModuleObjectSize(DbgStatisticsModule* statistics);
int64_t dbgStatisticsModuleAllocationSize(DbgStatisticsModule* statistics);
}
