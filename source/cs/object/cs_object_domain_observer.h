// Follows a group of configured objects, and offers one object of each sort among them. The group consists of the
// objects that some names lead to in the object table, and some fixed ones that are given directly. Register with the
// update signal first, then ask for the map.
//
// Any thread may call. Changes arrive as they do for a single observer (cs_object_observer.h).
#pragma once
#include "cs/object/cs_object_domain_observer_map.h"

struct PbSignalable;
struct PbVector;

extern "C" {
PB_TYPE(CsObjectDomainObserver, csObjectDomainObserver, cs, CS_OBJECT_DOMAIN_OBSERVER);
New<CsObjectDomainObserver> csObjectDomainObserverCreate();

// One wake-up, the next time an object joins or leaves the group, even if the new map has the same content.
void csObjectDomainObserverUpdateAddSignalable(CsObjectDomainObserver* obs, PbSignalable* signalable);
void csObjectDomainObserverUpdateDelSignalable(CsObjectDomainObserver* obs, PbSignalable* signalable);

// The names, sorted and each only once. A vector with a name that csObjectRecordNameOk refuses ends the process.
New<PbVector> csObjectDomainObserverObservedNamesVector(CsObjectDomainObserver* obs);
void csObjectDomainObserverSetObservedNamesVector(CsObjectDomainObserver* obs, PbVector* vec);
void csObjectDomainObserverClearObservedNames(CsObjectDomainObserver* obs);
int64_t csObjectDomainObserverObservedNamesLength(CsObjectDomainObserver* obs);
New<PbString> csObjectDomainObserverObservedNameAt(CsObjectDomainObserver* obs, int64_t idx);
int csObjectDomainObserverHasObservedName(CsObjectDomainObserver* obs, PbString* name);
void csObjectDomainObserverSetObservedName(CsObjectDomainObserver* obs, PbString* name);
void csObjectDomainObserverDelObservedName(CsObjectDomainObserver* obs, PbString* name);

// The fixed objects, each only once, in the order of pbObjCompare.
New<PbVector> csObjectDomainObserverFixedObjectsVector(CsObjectDomainObserver* obs);
void csObjectDomainObserverSetFixedObjectsVector(CsObjectDomainObserver* obs, PbVector* vec);
void csObjectDomainObserverClearFixedObjects(CsObjectDomainObserver* obs);
int64_t csObjectDomainObserverFixedObjectsLength(CsObjectDomainObserver* obs);
New<PbObj> csObjectDomainObserverFixedObjectAt(CsObjectDomainObserver* obs, int64_t idx);
int csObjectDomainObserverHasFixedObject(CsObjectDomainObserver* obs, PbObj* obj);
void csObjectDomainObserverSetFixedObject(CsObjectDomainObserver* obs, PbObj* obj);
void csObjectDomainObserverDelFixedObject(CsObjectDomainObserver* obs, PbObj* obj);

// Replaces the names, then the fixed objects. Null stands for an empty vector.
void csObjectDomainObserverConfigure(CsObjectDomainObserver* obs, PbVector* optionalNames, PbVector* optionalObjects);

// The map of the group as it is now. Never null.
New<CsObjectDomainObserverMap> csObjectDomainObserverMap(CsObjectDomainObserver* obs);

// The observer's state, which the object table holds from Create until Halt. The handle halts it when it is freed.
PB_TYPE(CsObjectDomainObserverImp, cs___ObjectDomainObserverImp, cs, CS___OBJECT_DOMAIN_OBSERVER_IMP);
New<CsObjectDomainObserverImp> cs___ObjectDomainObserverImpCreate();
void cs___ObjectDomainObserverImpHalt(CsObjectDomainObserverImp* imp);
void cs___ObjectDomainObserverImpSetObjectTable(CsObjectDomainObserverImp* imp, PbDict* objectTable);
}
