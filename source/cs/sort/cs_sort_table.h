// The sorts that have a backend, and whose objects can therefore be configured. Any thread may call. A sort name that
// is not an upper-case name (pbNameUpperCaseOk) ends the process.
#pragma once
#include "cs/sort/cs_sort_backend.h"

struct PbVector;

extern "C" {
// Both in the order of the sorts' names.
New<PbVector> csSortTableSortsVector();
New<PbVector> csSortTableSortNamesVector();

int csSortTableHasSortName(PbString* sortName);
int csSortTableHasSort(PbSort* sort);

// Returns the configuration as an object of the sort would store it. The result is an empty store if the sort has no
// backend or the backend gives no answer.
New<PbStore> csSortNormalizeConfig(PbSort* sort, PbStore* config, int includeDefaults, int includePrivate);

// The table's entry for one sort, with the callbacks of its backend. The functions call them as cs_sort_backend.h
// describes, and return null where a callback is missing. An object of another sort ends the process.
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

// Adding a second record for a name, or deleting one that is not in the table, ends the process.
void cs___SortTableAddRecord(CsSortRecord* rec);
void cs___SortTableDelRecord(CsSortRecord* rec);

// These return null for a sort without a backend.
New<CsSortRecord> cs___SortTableRecordBySortName(PbString* sortName);
New<CsSortRecord> cs___SortTableRecordBySort(PbSort* sort);
}
