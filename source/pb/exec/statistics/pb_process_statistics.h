// The figures of one process at a moment. Timestamps are in milliseconds of the monotonic clock.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_interval.h"

struct PbIdentifier;

extern "C" {
PB_TYPE(PbProcessStatistics, pbProcessStatistics, pb, PB_PROCESS_STATISTICS);
// The timestamps since when it is scheduled and executing may be -1, the intervals null.
New<PbProcessStatistics> pb___ProcessStatisticsCreate(PbIdentifier* identifier, PbString* domainName,
                                                      int64_t threadHint, int64_t captureTimestamp,
                                                      int64_t creationTimestamp, int64_t scheduledSinceTimestamp,
                                                      int64_t executingSinceTimestamp,
                                                      PbProcessStatisticsInterval* sinceCreation,
                                                      PbProcessStatisticsInterval* sinceReset);
New<PbProcessStatistics> pb___ProcessStatisticsCreateFrom(PbProcessStatistics* source);
New<PbStore> pbProcessStatisticsStore(PbProcessStatistics* statistics);
New<PbProcessStatistics> pbProcessStatisticsTryRestore(PbStore* store);

New<PbIdentifier> pbProcessStatisticsIdentifier(PbProcessStatistics* statistics);
New<PbString> pbProcessStatisticsDomainName(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsThreadHint(PbProcessStatistics* statistics);  // the number of its worker thread
int64_t pbProcessStatisticsCaptureTimestamp(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsCreationTimestamp(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsScheduledSinceTimestamp(PbProcessStatistics* statistics);
int pbProcessStatisticsHasScheduledSinceTimestamp(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsExecutingSinceTimestamp(PbProcessStatistics* statistics);
int pbProcessStatisticsHasExecutingSinceTimestamp(PbProcessStatistics* statistics);
New<PbProcessStatisticsInterval> pbProcessStatisticsIntervalSinceCreation(PbProcessStatistics* statistics);
int pbProcessStatisticsHasIntervalSinceCreation(PbProcessStatistics* statistics);
New<PbProcessStatisticsInterval> pbProcessStatisticsIntervalSinceReset(PbProcessStatistics* statistics);
int pbProcessStatisticsHasIntervalSinceReset(PbProcessStatistics* statistics);
void pb___ProcessStatisticsDelExtraInformation(PbProcessStatistics** statistics, int64_t queryFlags);
}
