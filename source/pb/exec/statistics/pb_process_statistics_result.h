// What a query of the process statistics has found: families of processes, in the order of their names.
//
// A value: any thread may read it, and a setter first copies one that is shared. A null argument or an index out of
// range aborts the program.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_family.h"

extern "C" {
PB_TYPE(PbProcessStatisticsResult, pbProcessStatisticsResult, pb, PB_PROCESS_STATISTICS_RESULT);
New<PbProcessStatisticsResult> pbProcessStatisticsResultCreate();
New<PbProcessStatisticsResult> pbProcessStatisticsResultCreateFrom(PbProcessStatisticsResult* source);
New<PbStore> pbProcessStatisticsResultStore(PbProcessStatisticsResult* result);
New<PbProcessStatisticsResult> pbProcessStatisticsResultRestore(PbStore* store);  // leaves out invalid families

int64_t pbProcessStatisticsResultFamiliesLength(PbProcessStatisticsResult* result);
New<PbVector> pbProcessStatisticsResultFamiliesVector(PbProcessStatisticsResult* result);
New<PbString> pbProcessStatisticsResultFamilyNameAt(PbProcessStatisticsResult* result, int64_t idx);
New<PbProcessStatisticsFamily> pbProcessStatisticsResultFamilyAt(PbProcessStatisticsResult* result, int64_t idx);
int pbProcessStatisticsResultHasFamily(PbProcessStatisticsResult* result, PbString* name);

// SetFamily replaces one with the same name. SetFamiliesVector replaces all, and aborts the program if the vector holds
// anything but families.
void pbProcessStatisticsResultSetFamily(Ref<PbProcessStatisticsResult>* result, PbProcessStatisticsFamily* family);
void pbProcessStatisticsResultSetFamiliesVector(Ref<PbProcessStatisticsResult>* result, PbVector* vec);
void pbProcessStatisticsResultDelFamily(Ref<PbProcessStatisticsResult>* result, PbString* name);
void pbProcessStatisticsResultClearFamilies(Ref<PbProcessStatisticsResult>* result);
}
