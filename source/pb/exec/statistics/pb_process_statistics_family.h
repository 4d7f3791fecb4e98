// The figures of all processes that share a name: up to four sums, called groups, and the single processes. A group is
// null unless the query asked for it.
//
// A value: any thread may read it, and a setter first copies one that is shared. A null argument, an index out of range
// and a name that pbNameOk refuses abort the program.
#pragma once
#include "pb/exec/statistics/pb_process_statistics.h"
#include "pb/exec/statistics/pb_process_statistics_group.h"

struct PbVector;

extern "C" {
PB_TYPE(PbProcessStatisticsFamily, pbProcessStatisticsFamily, pb, PB_PROCESS_STATISTICS_FAMILY);
New<PbProcessStatisticsFamily> pbProcessStatisticsFamilyCreate(PbString* name);
New<PbProcessStatisticsFamily> pbProcessStatisticsFamilyCreateFrom(PbProcessStatisticsFamily* source);

// TryRestore returns null when the name is missing, or any member is invalid.
New<PbStore> pbProcessStatisticsFamilyStore(PbProcessStatisticsFamily* family);
New<PbProcessStatisticsFamily> pbProcessStatisticsFamilyTryRestore(PbStore* store);

New<PbString> pbProcessStatisticsFamilyName(PbProcessStatisticsFamily* family);
void pbProcessStatisticsFamilySetName(Ref<PbProcessStatisticsFamily>* family, PbString* name);

// The processes that have ended: all of them, and those that have ended since this group was last reset.
New<PbProcessStatisticsGroup> pbProcessStatisticsFamilyGroupPast(PbProcessStatisticsFamily* family);
int pbProcessStatisticsFamilyHasGroupPast(PbProcessStatisticsFamily* family);
void pbProcessStatisticsFamilySetGroupPast(Ref<PbProcessStatisticsFamily>* family, PbProcessStatisticsGroup* group);
void pbProcessStatisticsFamilyDelGroupPast(Ref<PbProcessStatisticsFamily>* family);
New<PbProcessStatisticsGroup> pbProcessStatisticsFamilyGroupPastSinceReset(PbProcessStatisticsFamily* family);
int pbProcessStatisticsFamilyHasGroupPastSinceReset(PbProcessStatisticsFamily* family);
void pbProcessStatisticsFamilySetGroupPastSinceReset(Ref<PbProcessStatisticsFamily>* family,
                                                     PbProcessStatisticsGroup* group);
void pbProcessStatisticsFamilyDelGroupPastSinceReset(Ref<PbProcessStatisticsFamily>* family);

// The living processes: all their runs, and their runs since each was last reset.
New<PbProcessStatisticsGroup> pbProcessStatisticsFamilyGroupCurrentSinceCreation(PbProcessStatisticsFamily* family);
int pbProcessStatisticsFamilyHasGroupCurrentSinceCreation(PbProcessStatisticsFamily* family);
void pbProcessStatisticsFamilySetGroupCurrentSinceCreation(Ref<PbProcessStatisticsFamily>* family,
                                                           PbProcessStatisticsGroup* group);
void pbProcessStatisticsFamilyDelGroupCurrentSinceCreation(Ref<PbProcessStatisticsFamily>* family);
New<PbProcessStatisticsGroup> pbProcessStatisticsFamilyGroupCurrentSinceReset(PbProcessStatisticsFamily* family);
int pbProcessStatisticsFamilyHasGroupCurrentSinceReset(PbProcessStatisticsFamily* family);
void pbProcessStatisticsFamilySetGroupCurrentSinceReset(Ref<PbProcessStatisticsFamily>* family,
                                                        PbProcessStatisticsGroup* group);
void pbProcessStatisticsFamilyDelGroupCurrentSinceReset(Ref<PbProcessStatisticsFamily>* family);

// Single processes, in the order of their identifiers. SetProcess replaces one with the same identifier;
// SetProcessesVector replaces all, and aborts the program if the vector holds anything but process statistics.
int64_t pbProcessStatisticsFamilyProcessesLength(PbProcessStatisticsFamily* family);
New<PbVector> pbProcessStatisticsFamilyProcessesVector(PbProcessStatisticsFamily* family);
New<PbIdentifier> pbProcessStatisticsFamilyProcessIdentifierAt(PbProcessStatisticsFamily* family, int64_t idx);
New<PbProcessStatistics> pbProcessStatisticsFamilyProcessAt(PbProcessStatisticsFamily* family, int64_t idx);
int pbProcessStatisticsFamilyHasProcess(PbProcessStatisticsFamily* family, PbIdentifier* identifier);
void pbProcessStatisticsFamilySetProcess(Ref<PbProcessStatisticsFamily>* family, PbProcessStatistics* process);
void pbProcessStatisticsFamilySetProcessesVector(Ref<PbProcessStatisticsFamily>* family, PbVector* vec);
void pbProcessStatisticsFamilyDelProcess(Ref<PbProcessStatisticsFamily>* family, PbIdentifier* identifier);
void pbProcessStatisticsFamilyClearProcesses(Ref<PbProcessStatisticsFamily>* family);
}
