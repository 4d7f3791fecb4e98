// The living objects of one sort at a moment. It never changes, so any thread may read it. Sizes are in bytes, and all
// figures are 0 unless the runtime was started with PB_RUNTIME_FLAG_OBJECT_DATABASE.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(DbgStatisticsSort, dbgStatisticsSort, dbg, DBG_STATISTICS_SORT);

// Holds all objects of the sort for a while, and may be the last to release them: call it outside any lock.
New<DbgStatisticsSort> dbgStatisticsSortCreate(PbSort* sort);

// Restoring gives null without a valid name. A figure that is negative or no integer is 0.
New<PbStore> dbgStatisticsSortStore(DbgStatisticsSort* statistics);
New<DbgStatisticsSort> dbgStatisticsSortTryRestore(PbStore* store);

New<PbString> dbgStatisticsSortName(DbgStatisticsSort* statistics);
int64_t dbgStatisticsSortObjects(DbgStatisticsSort* statistics);
int64_t dbgStatisticsSortObjectSize(DbgStatisticsSort* statistics);      // of their records
int64_t dbgStatisticsSortAllocationSize(DbgStatisticsSort* statistics);  // of what they have allocated besides
}
