// What a query of the process statistics found: families, in the order of their names.
#pragma once
#include "pb/exec/statistics/pb_process_statistics_family.h"

extern "C" {
PB_TYPE(PbProcessStatisticsResult, pbProcessStatisticsResult, pb, PB_PROCESS_STATISTICS_RESULT);
New<PbProcessStatisticsResult> pbProcessStatisticsResultCreate();
New<PbProcessStatisticsResult> pbProcessStatisticsResultCreateFrom(PbProcessStatisticsResult* source);
New<PbStore> pbProcessStatisticsResultStore(PbProcessStatisticsResult* result);
New<PbProcessStatisticsResult> pbProcessStatisticsResultRestore(PbStore* store);
int64_t pbProcessStatisticsResultFamiliesLength(PbProcessStatisticsResult* result);
New<PbVector> pbProcessStatisticsResultFamiliesVector(PbProcessStatisticsResult* result);
New<PbString> pbProcessStatisticsResultFamilyNameAt(PbProcessStatisticsResult* result, int64_t idx);
New<PbProcessStatisticsFamily> pbProcessStatisticsResultFamilyAt(PbProcessStatisticsResult* result, int64_t idx);
int pbProcessStatisticsResultHasFamily(PbProcessStatisticsResult* result, PbString* name);
void pbProcessStatisticsResultSetFamily(PbProcessStatisticsResult** result, PbProcessStatisticsFamily* family);
void pbProcessStatisticsResultSetFamiliesVector(PbProcessStatisticsResult** result, PbVector* vec);
void pbProcessStatisticsResultDelFamily(PbProcessStatisticsResult** result, PbString* name);
void pbProcessStatisticsResultClearFamilies(PbProcessStatisticsResult** result);
}
