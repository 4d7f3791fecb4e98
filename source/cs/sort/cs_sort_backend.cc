/*
 * Ties a sort's entry in the table to the life of an object: creating the backend adds the record,
 * and freeing the backend removes it.
 */
#include "cs/sort/cs_sort_backend.h"
#include "cs/sort/cs_sort_table.h"

struct CsSortBackend : pb::Object<CsSortBackend, cs___sort_CS_SORT_BACKEND> {
    Ref<CsSortRecord> rec;

    // Ends new look-ups only. Whoever found the record earlier holds a reference, and may still
    // run its callbacks after this.
    ~CsSortBackend() { cs___SortTableDelRecord(rec); }
};

PB_DEFINE_TYPE(CsSortBackend, csSortBackend, cs, CS_SORT_BACKEND);

New<CsSortBackend> csSortBackendCreate(PbSort* sort, CsSortBackendTryCreateFunc tryCreate,
                                       CsSortBackendConfigFunc config, CsSortBackendSetConfigFunc setConfig,
                                       CsSortBackendNormalizeConfigFunc normalizeConfig, CsSortBackendStatusFunc status,
                                       CsSortBackendTraceCompleteAnchorFunc traceCompleteAnchor, PbObj* userData) {
    Ref<CsSortBackend> backend = pb::make<CsSortBackend>();
    backend->rec = cs___SortRecordCreate(sort, tryCreate, config, setConfig, normalizeConfig, status,
                                         traceCompleteAnchor, userData);
    cs___SortTableAddRecord(backend->rec);
    return backend;
}
