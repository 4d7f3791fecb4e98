// Any configurable object, handled by its sort's backend. Without one nothing is created or configured, the
// configuration is empty and there is no status.
#pragma once
#include "pb/object/pb_object.h"

struct CsStatus;
struct PbStore;
struct TrAnchor;

extern "C" {
New<PbObj> csObjectTryCreateBySort(PbSort* sort, PbStore* optionalConfig, TrAnchor* optionalAnchor);
New<PbObj> csObjectTryCreateBySortName(PbString* sortName, PbStore* optionalConfig, TrAnchor* optionalAnchor);
New<PbStore> csObjectConfig(PbObj* obj, int includeDefaults, int includePrivate);
void csObjectSetConfig(PbObj* obj, PbStore* config);
New<CsStatus> csObjectStatus(PbObj* obj);
void csObjectTraceCompleteAnchor(PbObj* obj, TrAnchor* anchor);

// What can't be created is wrapped, with its configuration, until it can.
New<PbObj> cs___ObjectCreateWithFallback(PbString* sortName, PbStore* optionalConfig);
int cs___ObjectIsFallback(PbObj* obj);  // whether it is such a wrapper

// The settings that the object made from this sort and configuration gets: those inside, if they are such a wrapper's.
New<PbStore> cs___ObjectUnwrapConfig(PbString* sortName, PbStore* config);
}
