// One object of each sort that occurs in a group. Fixed objects go before observed ones. It never changes.
#pragma once
#include "pb/object/pb_object.h"

struct PbDict;

extern "C" {
PB_TYPE(CsObjectDomainObserverMap, csObjectDomainObserverMap, cs, CS_OBJECT_DOMAIN_OBSERVER_MAP);
New<CsObjectDomainObserverMap> cs___ObjectDomainObserverMapCreate(PbDict* observedObjects, PbDict* fixedObjects);
New<PbObj> csObjectDomainObserverMapObject(CsObjectDomainObserverMap* map, PbSort* sort);  // null when there is none
int csObjectDomainObserverMapHasObject(CsObjectDomainObserverMap* map, PbSort* sort);
}
