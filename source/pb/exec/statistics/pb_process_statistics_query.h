// A question to the process statistics, which cover the domains that maintain them. By default a query has all
// PB_PROCESS_STATISTICS_FLAG_* bits: it asks for everything, and resets all figures that can be reset.
//
// A value: any thread may read or execute it, and a setter first copies one that is shared. A null argument aborts the
// program.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_flags.h"
#include "pb/exec/statistics/pb_process_statistics_result.h"

extern "C" {
PB_TYPE(PbProcessStatisticsQuery, pbProcessStatisticsQuery, pb, PB_PROCESS_STATISTICS_QUERY);
New<PbProcessStatisticsQuery> pbProcessStatisticsQueryCreate();
New<PbProcessStatisticsQuery> pbProcessStatisticsQueryCreateFrom(PbProcessStatisticsQuery* source);

// Flags that were never set are stored only with storeDefault.
New<PbStore> pbProcessStatisticsQueryStore(PbProcessStatisticsQuery* query, int storeDefault);
New<PbProcessStatisticsQuery> pbProcessStatisticsQueryRestore(PbStore* store);

int64_t pbProcessStatisticsQueryFlags(PbProcessStatisticsQuery* query);
void pbProcessStatisticsQuerySetFlags(Ref<PbProcessStatisticsQuery>* query, int64_t flags);  // normalizes them
int pbProcessStatisticsQueryFlagsDefault(PbProcessStatisticsQuery* query);
void pbProcessStatisticsQuerySetFlagsDefault(Ref<PbProcessStatisticsQuery>* query);

// Returns a family for each name that such a process has had; never null. A reset affects all later queries, whoever
// makes them.
New<PbProcessStatisticsResult> pbProcessStatisticsQueryExecute(PbProcessStatisticsQuery* query);
}
