/*
 * Keeps the records of sorts that have a backend, by sort name, and runs the callbacks through
 * them. A backend adds its record and later removes it. A look-up hands out a reference, so a
 * callback runs outside the table's monitor and the record outlives its removal for as long as it
 * is in use. The table exists from cs___SortTableStartup to cs___SortTableShutdown, and adding,
 * removing and looking up need it.
 */
#include "cs/sort/cs_sort_table.h"
#include "cs/sort/cs_record_table.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_sort.h"

// Filled in by cs___SortRecordCreate and not changed afterwards, so several threads can read it
// without a lock.
struct CsSortRecord : pb::Object<CsSortRecord, cs___sort_CS___SORT_RECORD> {
    Ref<PbSort> pbSort;
    CsSortBackendTryCreateFunc tryCreate;
    CsSortBackendConfigFunc config;
    CsSortBackendSetConfigFunc setConfig;
    CsSortBackendNormalizeConfigFunc normalizeConfig;
    CsSortBackendStatusFunc status;
    CsSortBackendTraceCompleteAnchorFunc traceCompleteAnchor;
    Ref<PbObj> userData;
};

PB_DEFINE_TYPE(CsSortRecord, cs___SortRecord, cs, CS___SORT_RECORD);

New<CsSortRecord> cs___SortRecordCreate(PbSort* sort, CsSortBackendTryCreateFunc tryCreate,
                                        CsSortBackendConfigFunc config, CsSortBackendSetConfigFunc setConfig,
                                        CsSortBackendNormalizeConfigFunc normalizeConfig,
                                        CsSortBackendStatusFunc status,
                                        CsSortBackendTraceCompleteAnchorFunc traceCompleteAnchor, PbObj* userData) {
    PB_CHECK( sort );
    Ref<CsSortRecord> rec = pb::make<CsSortRecord>();
    rec->pbSort = sort;
    rec->tryCreate = tryCreate;
    rec->config = config;
    rec->setConfig = setConfig;
    rec->normalizeConfig = normalizeConfig;
    rec->status = status;
    rec->traceCompleteAnchor = traceCompleteAnchor;
    rec->userData = userData;
    return rec;
}

PB_GET(cs___SortRecord, rec, PbSort, pbSort);

// The callbacks.
New<PbObj> cs___SortRecordTryCreate(CsSortRecord* rec, PbStore* optionalConfig, TrAnchor* optionalAnchor) {
    PB_CHECK( rec );
    // Null has two meanings here: the sort has no such callback, or the callback refused. The
    // caller cannot tell them apart.
    return rec->tryCreate ? rec->tryCreate(rec->userData, optionalConfig, optionalAnchor) : nullptr;
}

// The callbacks take the object for one of their own type, so its sort must be the very one of the
// record. The callers check this before they look for the callback, so a wrong object ends the
// process even where the callback is missing.
static void checkObject(CsSortRecord* rec, PbObj* object) {
    PB_CHECK( rec );
    PB_CHECK( object );
    PB_CHECK( pbObjSort( object ) == rec->pbSort );
}

New<PbStore> cs___SortRecordConfig(CsSortRecord* rec, PbObj* object, int includeDefaults, int includePrivate) {
    checkObject(rec, object);
    // Callbacks are promised 0 or 1, so a caller's 2 arrives as 1.
    return rec->config ? rec->config(rec->userData, object, includeDefaults != 0, includePrivate != 0) : nullptr;
}

void cs___SortRecordSetConfig(CsSortRecord* rec, PbObj* object, PbStore* config) {
    checkObject(rec, object);
    PB_CHECK( config );
    if (rec->setConfig) rec->setConfig(rec->userData, object, config);
}

New<PbStore> cs___SortRecordNormalizeConfig(CsSortRecord* rec, PbStore* config, int includeDefaults,
                                            int includePrivate) {
    PB_CHECK( rec );
    PB_CHECK( config );
    if (!rec->normalizeConfig) return nullptr;
    return rec->normalizeConfig(rec->userData, config, includeDefaults != 0, includePrivate != 0);
}

New<CsStatus> cs___SortRecordStatus(CsSortRecord* rec, PbObj* object) {
    checkObject(rec, object);
    return rec->status ? rec->status(rec->userData, object) : nullptr;
}

void cs___SortRecordTraceCompleteAnchor(CsSortRecord* rec, PbObj* object, TrAnchor* anchor) {
    checkObject(rec, object);
    PB_CHECK( anchor );
    if (rec->traceCompleteAnchor) rec->traceCompleteAnchor(rec->userData, object, anchor);
}

static cs::RecordTable<CsSortRecord>* table;

void cs___SortTableStartup() { table = new cs::RecordTable<CsSortRecord>; }

// Backends must be freed before this, because their destructor removes the record through this
// pointer.
void cs___SortTableShutdown() { delete std::exchange(table, nullptr); }

void cs___SortTableAddRecord(CsSortRecord* rec) {
    Ref<PbString> sortName = pbSortName(rec->pbSort);
    // The look-up and the insertion are one step under the monitor. With a separate test, two
    // threads could both find the name free. The check below therefore only reports the result,
    // under the text of the condition that failed.
    bool isNew = table->tryAdd(sortName, rec);
    PB_CHECK_AS("!pbDictHasStringKey( cs___SortDict, sortName )", isNew);
}

void cs___SortTableDelRecord(CsSortRecord* rec) { table->remove(Ref(pbSortName(rec->pbSort)), rec); }

New<CsSortRecord> cs___SortTableRecordBySortName(PbString* sortName) {
    PB_CHECK( pbNameUpperCaseOk( sortName, PB_TRUE ) );
    return table->find(sortName);
}

// Goes by the name alone. Whether an object really has the record's sort is left to checkObject.
New<CsSortRecord> cs___SortTableRecordBySort(PbSort* sort) {
    return cs___SortTableRecordBySortName(Ref(pbSortName(sort)));
}

int csSortTableHasSortName(PbString* sortName) { return Ref(cs___SortTableRecordBySortName(sortName)) != nullptr; }

int csSortTableHasSort(PbSort* sort) { return csSortTableHasSortName(Ref(pbSortName(sort))); }

New<PbVector> csSortTableSortNamesVector() { return pbDictKeysVector(Ref(table->records())); }

New<PbVector> csSortTableSortsVector() {
    // The monitor is held only while this reference is taken, not during the walk, so the result
    // may be out of date when it is returned.
    Ref<PbDict> all = table->records();
    Ref<PbVector> sorts = pbVectorCreate();
    for (CsSortRecord* rec : pb::elements<CsSortRecord>(pbDictValuesVector(all)))
        pbVectorAppendObj(&sorts, pbSortObj(rec->pbSort));
    return sorts;
}

New<PbStore> csSortNormalizeConfig(PbSort* sort, PbStore* config, int includeDefaults, int includePrivate) {
    PB_CHECK( sort );
    PB_CHECK( config );
    Ref<CsSortRecord> rec = cs___SortTableRecordBySort(sort);
    // The members of config do not show through: without a backend the answer is an empty store,
    // not config unchanged.
    if (!rec) return pbStoreCreate();
    return pb::orEmpty(cs___SortRecordNormalizeConfig(rec, config, includeDefaults, includePrivate));
}
