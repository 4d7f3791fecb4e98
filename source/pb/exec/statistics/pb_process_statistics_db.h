// The figures of all processes whose domains maintain statistics.
#pragma once
#include "pb/exec/pb_process.h"
#include "pb/exec/statistics/pb_process_statistics_query.h"

extern "C" {
void pb___ProcessStatisticsDbStartup();
void pb___ProcessStatisticsDbShutdown();
void pb___ProcessStatisticsDbRegisterProcess(PbProcess* process);
void pb___ProcessStatisticsDbUnregisterProcess(PbProcess* process);
New<PbProcessStatisticsResult> pb___ProcessStatisticsDbExecuteQuery(PbProcessStatisticsQuery* query);
}
