// Makes the objects of a sort configurable: module cs creates, reads and configures them through these callbacks, as
// long as the backend is held. One that is null answers null, or does nothing.
#pragma once
#include "pb/object/pb_object.h"

struct CsStatus;
struct PbStore;
struct TrAnchor;

extern "C" {
// Each gets the user data first. Booleans are 0 or 1.
using CsSortBackendTryCreateFunc = New<PbObj> (*)(PbObj* userData, PbStore* optionalConfig, TrAnchor* optionalAnchor);
using CsSortBackendConfigFunc = New<PbStore> (*)(PbObj* userData, PbObj* object, int includeDefaults,
                                                 int includePrivate);
using CsSortBackendSetConfigFunc = void (*)(PbObj* userData, PbObj* object, PbStore* config);
using CsSortBackendNormalizeConfigFunc = New<PbStore> (*)(PbObj* userData, PbStore* config, int includeDefaults,
                                                          int includePrivate);
using CsSortBackendStatusFunc = New<CsStatus> (*)(PbObj* userData, PbObj* object);
// Called inside the object table's lock: it may not change the table.
using CsSortBackendTraceCompleteAnchorFunc = void (*)(PbObj* userData, PbObj* object, TrAnchor* anchor);

PB_TYPE(CsSortBackend, csSortBackend, cs, CS_SORT_BACKEND);
New<CsSortBackend> csSortBackendCreate(PbSort* sort, CsSortBackendTryCreateFunc tryCreate,
                                       CsSortBackendConfigFunc config, CsSortBackendSetConfigFunc setConfig,
                                       CsSortBackendNormalizeConfigFunc normalizeConfig, CsSortBackendStatusFunc status,
                                       CsSortBackendTraceCompleteAnchorFunc traceCompleteAnchor, PbObj* userData);
}
