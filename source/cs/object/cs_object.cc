/*
 * Passes each operation on an object to the record registered for the object's sort, and falls
 * back to a neutral result where there is none. Creation finds the record by sort or sort name,
 * the other operations by asking the object for its sort. The fallback creation builds on this: it
 * turns a failed creation into a wrapper, and a wrapper back into a real object.
 */
#include "cs/object/cs_object.h"
#include "cs/base/cs_wrapped.h"
#include "cs/sort/cs_sort_table.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_sort.h"

// Returns null for a sort without a backend, so each caller tests the result before using it.
static New<CsSortRecord> recordOf(PbObj* obj) {
    PB_CHECK( obj );
    return cs___SortTableRecordBySort(pbObjSort(obj));
}

New<PbObj> csObjectTryCreateBySort(PbSort* sort, PbStore* optionalConfig, TrAnchor* optionalAnchor) {
    Ref<CsSortRecord> rec = cs___SortTableRecordBySort(sort);
    return rec ? cs___SortRecordTryCreate(rec, optionalConfig, optionalAnchor) : nullptr;
}

New<PbObj> csObjectTryCreateBySortName(PbString* sortName, PbStore* optionalConfig, TrAnchor* optionalAnchor) {
    Ref<CsSortRecord> rec = cs___SortTableRecordBySortName(sortName);
    return rec ? cs___SortRecordTryCreate(rec, optionalConfig, optionalAnchor) : nullptr;
}

New<PbStore> csObjectConfig(PbObj* obj, int includeDefaults, int includePrivate) {
    Ref<CsSortRecord> rec = recordOf(obj);
    return pb::orEmpty(rec ? cs___SortRecordConfig(rec, obj, includeDefaults, includePrivate) : nullptr);
}

void csObjectSetConfig(PbObj* obj, PbStore* config) {
    PB_CHECK( config );
    Ref<CsSortRecord> rec = recordOf(obj);
    if (rec) cs___SortRecordSetConfig(rec, obj, config);
}

New<CsStatus> csObjectStatus(PbObj* obj) {
    Ref<CsSortRecord> rec = recordOf(obj);
    return rec ? cs___SortRecordStatus(rec, obj) : nullptr;
}

void csObjectTraceCompleteAnchor(PbObj* obj, TrAnchor* anchor) {
    Ref<CsSortRecord> rec = recordOf(obj);
    if (rec) cs___SortRecordTraceCompleteAnchor(rec, obj, anchor);
}

// Creates the object that a fallback wrapper stands for. Returns null if it is switched off or still can't be created.
static New<PbObj> tryUnwrap(CsWrapped* wrapped) {
    Ref<CsWrappedOptions> opt = csWrappedOptions(wrapped);
    // Without a sort name there is nothing to create, so such a wrapper stays as it is.
    if (csWrappedOptionsMode(opt) != CS_WRAPPED_MODE_FALLBACK || !csWrappedOptionsHasSortName(opt)) return nullptr;
    return csObjectTryCreateBySortName(Ref(csWrappedOptionsSortName(opt)), Ref(csWrappedOptionsConfig(opt)), nullptr);
}

New<PbObj> cs___ObjectCreateWithFallback(PbString* sortName, PbStore* optionalConfig) {
    Ref<PbObj> object = csObjectTryCreateBySortName(sortName, optionalConfig, nullptr);
    if (!object) {
        Ref<CsWrappedOptions> opt = csWrappedOptionsCreate();
        csWrappedOptionsSetSortName(&opt, sortName);
        // If there is no configuration, the wrapper's options keep their initial state.
        if (optionalConfig) csWrappedOptionsSetConfig(&opt, optionalConfig);
        return New(csWrappedObj(csWrappedCreate(opt).obj));
    }
    // The sort name may itself be that of the wrapper, and then the object just created is one. It
    // is unwrapped only once, because tryUnwrap creates without fallback and doesn't look into its
    // result.
    if (pbObjSort(object) != csWrappedSort()) return object;
    Ref<PbObj> unwrapped = tryUnwrap(csWrappedFrom(object));
    // A wrapper that can't be resolved yet is returned itself, so its options remain for a later
    // attempt.
    return unwrapped ? unwrapped : object;
}
