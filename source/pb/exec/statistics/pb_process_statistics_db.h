// The register of all processes whose domains maintain statistics, by name. Processes enter and leave it themselves;
// others ask through pbProcessStatisticsQueryExecute. Any thread may call.
#pragma once
#include "pb/exec/pb_process.h"
#include "pb/exec/statistics/pb_process_statistics_query.h"

extern "C" {
void pb___ProcessStatisticsDbStartup();
void pb___ProcessStatisticsDbShutdown();

// The register holds the process until it is unregistered. Then its figures are added to the past groups of its family,
// which stays until shutdown.
void pb___ProcessStatisticsDbRegisterProcess(PbProcess* process);
void pb___ProcessStatisticsDbUnregisterProcess(PbProcess* process);

New<PbProcessStatisticsResult> pb___ProcessStatisticsDbExecuteQuery(PbProcessStatisticsQuery* query);
}
