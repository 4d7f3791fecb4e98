// The figures of one process at one moment, as pbProcessTryGatherStatistics and queries give them. Timestamps are
// milliseconds on the clock of pbTimestamp().
//
// A value: any thread may read it. A null argument aborts the program, unless it is said to be allowed.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_interval.h"

struct PbIdentifier;

extern "C" {
PB_TYPE(PbProcessStatistics, pbProcessStatistics, pb, PB_PROCESS_STATISTICS);

// The scheduled and executing timestamps may be -1, and the intervals null. Any other negative number, or a domain name
// that is not UPPER_CASE, aborts the program.
New<PbProcessStatistics> pb___ProcessStatisticsCreate(PbIdentifier* identifier, PbString* domainName,
                                                      int64_t threadHint, int64_t captureTimestamp,
                                                      int64_t creationTimestamp, int64_t scheduledSinceTimestamp,
                                                      int64_t executingSinceTimestamp,
                                                      PbProcessStatisticsInterval* sinceCreation,
                                                      PbProcessStatisticsInterval* sinceReset);
New<PbProcessStatistics> pb___ProcessStatisticsCreateFrom(PbProcessStatistics* source);

// TryRestore returns null when a member is invalid, or one that is required is missing.
New<PbStore> pbProcessStatisticsStore(PbProcessStatistics* statistics);
New<PbProcessStatistics> pbProcessStatisticsTryRestore(PbStore* store);

New<PbIdentifier> pbProcessStatisticsIdentifier(PbProcessStatistics* statistics);
New<PbString> pbProcessStatisticsDomainName(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsThreadHint(PbProcessStatistics* statistics);  // the index of its worker
int64_t pbProcessStatisticsCaptureTimestamp(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsCreationTimestamp(PbProcessStatistics* statistics);

// When the process was queued for the run that is waiting or going on, and when that run began; -1 if it was not, or
// has not.
int64_t pbProcessStatisticsScheduledSinceTimestamp(PbProcessStatistics* statistics);
int pbProcessStatisticsHasScheduledSinceTimestamp(PbProcessStatistics* statistics);
int64_t pbProcessStatisticsExecutingSinceTimestamp(PbProcessStatistics* statistics);
int pbProcessStatisticsHasExecutingSinceTimestamp(PbProcessStatistics* statistics);

// An interval is null unless the flags asked for it.
New<PbProcessStatisticsInterval> pbProcessStatisticsIntervalSinceCreation(PbProcessStatistics* statistics);
int pbProcessStatisticsHasIntervalSinceCreation(PbProcessStatistics* statistics);
New<PbProcessStatisticsInterval> pbProcessStatisticsIntervalSinceReset(PbProcessStatistics* statistics);
int pbProcessStatisticsHasIntervalSinceReset(PbProcessStatistics* statistics);

// Removes the intervals that the PB_PROCESS_STATISTICS_FLAG_* bits do not ask for.
void pb___ProcessStatisticsDelExtraInformation(Ref<PbProcessStatistics>* statistics, int64_t queryFlags);
}
