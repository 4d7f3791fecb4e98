// One object of each sort that occurs in the group of a domain observer. Of several with the same sort, a fixed one is
// preferred to an observed one. The map never changes, so any thread may read it.
#pragma once
#include "pb/object/pb_object.h"

struct PbDict;

extern "C" {
PB_TYPE(CsObjectDomainObserverMap, csObjectDomainObserverMap, cs, CS_OBJECT_DOMAIN_OBSERVER_MAP);

// The objects are the keys of the dictionaries.
New<CsObjectDomainObserverMap> cs___ObjectDomainObserverMapCreate(PbDict* observedObjects, PbDict* fixedObjects);

// Null if the group has no object of this sort.
New<PbObj> csObjectDomainObserverMapObject(CsObjectDomainObserverMap* map, PbSort* sort);
int csObjectDomainObserverMapHasObject(CsObjectDomainObserverMap* map, PbSort* sort);
}
