// Works on a configurable object of any sort, by calling the backend of that sort (cs_sort_backend.h). Any thread may
// call.
#pragma once
#include "pb/object/pb_object.h"

struct CsStatus;
struct PbStore;
struct TrAnchor;

extern "C" {
// These return null if the sort has no backend or the backend refuses. The object is not entered into the object table.
// A sort name that is not an upper-case name ends the process.
New<PbObj> csObjectTryCreateBySort(PbSort* sort, PbStore* optionalConfig, TrAnchor* optionalAnchor);
New<PbObj> csObjectTryCreateBySortName(PbString* sortName, PbStore* optionalConfig, TrAnchor* optionalAnchor);

// For a sort without a backend, the configuration is an empty store, the status is null, and the other two do nothing.
// Many sorts that have a backend have no status either.
New<PbStore> csObjectConfig(PbObj* obj, int includeDefaults, int includePrivate);
void csObjectSetConfig(PbObj* obj, PbStore* config);
New<CsStatus> csObjectStatus(PbObj* obj);
void csObjectTraceCompleteAnchor(PbObj* obj, TrAnchor* anchor);

// Never returns null: an object that can't be created is replaced by a CsWrapped that keeps its sort name and
// configuration. Conversely, a stored CsWrapped of the fallback mode becomes the real object if that can be created
// now.
New<PbObj> cs___ObjectCreateWithFallback(PbString* sortName, PbStore* optionalConfig);
}
