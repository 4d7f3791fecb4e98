// The sorts whose objects can be configured, by name, and the calls of their callbacks.
#pragma once
#include "cs/sort/cs_sort_backend.h"

struct PbVector;

extern "C" {
New<PbVector> csSortTableSortsVector();  // both in the order of the names
New<PbVector> csSortTableSortNamesVector();
int csSortTableHasSortName(PbString* sortName);
int csSortTableHasSort(PbSort* sort);
// As the sort would store the configuration; empty when nobody knows.
New<PbStore> csSortNormalizeConfig(PbSort* sort, PbStore* config, int includeDefaults, int includePrivate);

PB_TYPE(CsSortRecord, cs___SortRecord, cs, CS___SORT_RECORD);
New<CsSortRecord> cs___SortRecordCreate(PbSort* sort, CsSortBackendTryCreateFunc tryCreate,
                                        CsSortBackendConfigFunc config, CsSortBackendSetConfigFunc setConfig,
                                        CsSortBackendNormalizeConfigFunc normalizeConfig,
                                        CsSortBackendStatusFunc status,
                                        CsSortBackendTraceCompleteAnchorFunc traceCompleteAnchor, PbObj* userData);
New<PbSort> cs___SortRecordPbSort(CsSortRecord* rec);
New<PbObj> cs___SortRecordTryCreate(CsSortRecord* rec, PbStore* optionalConfig, TrAnchor* optionalAnchor);
New<PbStore> cs___SortRecordConfig(CsSortRecord* rec, PbObj* object, int includeDefaults, int includePrivate);
void cs___SortRecordSetConfig(CsSortRecord* rec, PbObj* object, PbStore* config);
New<PbStore> cs___SortRecordNormalizeConfig(CsSortRecord* rec, PbStore* config, int includeDefaults,
                                            int includePrivate);
New<CsStatus> cs___SortRecordStatus(CsSortRecord* rec, PbObj* object);
void cs___SortRecordTraceCompleteAnchor(CsSortRecord* rec, PbObj* object, TrAnchor* anchor);

void cs___SortTableStartup();
void cs___SortTableShutdown();
void cs___SortTableAddRecord(CsSortRecord* rec);
void cs___SortTableDelRecord(CsSortRecord* rec);
New<CsSortRecord> cs___SortTableRecordBySortName(PbString* sortName);  // null when it is not registered
New<CsSortRecord> cs___SortTableRecordBySort(PbSort* sort);
}
