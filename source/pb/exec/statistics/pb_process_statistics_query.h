// A question to the process statistics. A new one asks for everything and starts all figures anew.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_flags.h"
#include "pb/exec/statistics/pb_process_statistics_result.h"

extern "C" {
PB_TYPE(PbProcessStatisticsQuery, pbProcessStatisticsQuery, pb, PB_PROCESS_STATISTICS_QUERY);
New<PbProcessStatisticsQuery> pbProcessStatisticsQueryCreate();
New<PbProcessStatisticsQuery> pbProcessStatisticsQueryCreateFrom(PbProcessStatisticsQuery* source);
New<PbStore> pbProcessStatisticsQueryStore(PbProcessStatisticsQuery* query, int storeDefault);
New<PbProcessStatisticsQuery> pbProcessStatisticsQueryRestore(PbStore* store);
int64_t pbProcessStatisticsQueryFlags(PbProcessStatisticsQuery* query);
void pbProcessStatisticsQuerySetFlags(PbProcessStatisticsQuery** query, int64_t flags);
int pbProcessStatisticsQueryFlagsDefault(PbProcessStatisticsQuery* query);
void pbProcessStatisticsQuerySetFlagsDefault(PbProcessStatisticsQuery** query);
New<PbProcessStatisticsResult> pbProcessStatisticsQueryExecute(PbProcessStatisticsQuery* query);
}
