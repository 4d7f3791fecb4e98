// Makes the objects of a sort configurable: module cs creates, reads and configures them through these callbacks. Most
// types let cs::createSortBackend (cs_configurable.h) write the callbacks.
//
// Any thread may create or release a backend. A callback runs on the thread of whoever asked for it, so several may run
// at the same time. It may not call the functions of cs_config.h, whose lock may be held.
#pragma once
#include "pb/object/pb_object.h"

struct CsStatus;
struct PbStore;
struct TrAnchor;

extern "C" {
// Creates an object, with default settings if there is no configuration. Returns null to refuse.
using CsSortBackendTryCreateFunc = New<PbObj> (*)(PbObj* userData, PbStore* optionalConfig, TrAnchor* optionalAnchor);

// Returns the object's settings. includeDefaults asks also for those that are still at their default, includePrivate
// also for secrets. Both are 0 or 1.
using CsSortBackendConfigFunc = New<PbStore> (*)(PbObj* userData, PbObj* object, int includeDefaults,
                                                 int includePrivate);

// Gives the object new settings. Applying a configuration calls this also for objects whose settings have not changed.
using CsSortBackendSetConfigFunc = void (*)(PbObj* userData, PbObj* object, PbStore* config);

// Returns the settings in the form in which an object with this configuration would return them.
using CsSortBackendNormalizeConfigFunc = New<PbStore> (*)(PbObj* userData, PbStore* config, int includeDefaults,
                                                          int includePrivate);

// Returns null if the object has no status.
using CsSortBackendStatusFunc = New<CsStatus> (*)(PbObj* userData, PbObj* object);

// Completes the anchor with the object's trace stream. It runs inside the object table's lock, so it may neither change
// the table nor create or release an observer.
using CsSortBackendTraceCompleteAnchorFunc = void (*)(PbObj* userData, PbObj* object, TrAnchor* anchor);

PB_TYPE(CsSortBackend, csSortBackend, cs, CS_SORT_BACKEND);

// Registers the sort until the backend is freed. A second backend for a sort of the same name ends the process. Any
// callback may be null, which counts as one that does nothing and returns null. The backend holds userData, which may
// be null, and passes it to each callback.
New<CsSortBackend> csSortBackendCreate(PbSort* sort, CsSortBackendTryCreateFunc tryCreate,
                                       CsSortBackendConfigFunc config, CsSortBackendSetConfigFunc setConfig,
                                       CsSortBackendNormalizeConfigFunc normalizeConfig, CsSortBackendStatusFunc status,
                                       CsSortBackendTraceCompleteAnchorFunc traceCompleteAnchor, PbObj* userData);
}
