// Follows a group of configured objects, those of some names and some that are given directly, and shows one of each
// sort among them. Register with the update signal first, then ask for the map.
#pragma once
#include "cs/object/cs_object_domain_observer_map.h"

struct PbSignalable;
struct PbVector;

extern "C" {
PB_TYPE(CsObjectDomainObserver, csObjectDomainObserver, cs, CS_OBJECT_DOMAIN_OBSERVER);
New<CsObjectDomainObserver> csObjectDomainObserverCreate();
void csObjectDomainObserverUpdateAddSignalable(CsObjectDomainObserver* obs, PbSignalable* signalable);
void csObjectDomainObserverUpdateDelSignalable(CsObjectDomainObserver* obs, PbSignalable* signalable);

New<PbVector> csObjectDomainObserverObservedNamesVector(CsObjectDomainObserver* obs);
void csObjectDomainObserverSetObservedNamesVector(CsObjectDomainObserver* obs, PbVector* vec);
void csObjectDomainObserverClearObservedNames(CsObjectDomainObserver* obs);
int64_t csObjectDomainObserverObservedNamesLength(CsObjectDomainObserver* obs);
New<PbString> csObjectDomainObserverObservedNameAt(CsObjectDomainObserver* obs, int64_t idx);
int csObjectDomainObserverHasObservedName(CsObjectDomainObserver* obs, PbString* name);
void csObjectDomainObserverSetObservedName(CsObjectDomainObserver* obs, PbString* name);
void csObjectDomainObserverDelObservedName(CsObjectDomainObserver* obs, PbString* name);
New<PbVector> csObjectDomainObserverFixedObjectsVector(CsObjectDomainObserver* obs);
void csObjectDomainObserverSetFixedObjectsVector(CsObjectDomainObserver* obs, PbVector* vec);
void csObjectDomainObserverClearFixedObjects(CsObjectDomainObserver* obs);
int64_t csObjectDomainObserverFixedObjectsLength(CsObjectDomainObserver* obs);
New<PbObj> csObjectDomainObserverFixedObjectAt(CsObjectDomainObserver* obs, int64_t idx);
int csObjectDomainObserverHasFixedObject(CsObjectDomainObserver* obs, PbObj* obj);
void csObjectDomainObserverSetFixedObject(CsObjectDomainObserver* obs, PbObj* obj);
void csObjectDomainObserverDelFixedObject(CsObjectDomainObserver* obs, PbObj* obj);
void csObjectDomainObserverConfigure(CsObjectDomainObserver* obs, PbVector* optionalNames, PbVector* optionalObjects);

New<CsObjectDomainObserverMap> csObjectDomainObserverMap(CsObjectDomainObserver* obs);

// The observer itself, which the object table holds while the handle lives.
PB_TYPE(CsObjectDomainObserverImp, cs___ObjectDomainObserverImp, cs, CS___OBJECT_DOMAIN_OBSERVER_IMP);
New<CsObjectDomainObserverImp> cs___ObjectDomainObserverImpCreate();
void cs___ObjectDomainObserverImpHalt(CsObjectDomainObserverImp* imp);
void cs___ObjectDomainObserverImpSetObjectTable(CsObjectDomainObserverImp* imp, PbDict* objectTable);
}
