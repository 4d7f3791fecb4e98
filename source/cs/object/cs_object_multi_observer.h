// Follows a set of configured objects: those of some names, and some that are given directly. A sort may be required of
// them. Register with the update signal first, then ask for the objects.
#pragma once
#include "pb/object/pb_object.h"

struct PbDict;
struct PbSignalable;
struct PbVector;

extern "C" {
PB_TYPE(CsObjectMultiObserver, csObjectMultiObserver, cs, CS_OBJECT_MULTI_OBSERVER);
New<CsObjectMultiObserver> csObjectMultiObserverCreate();
New<CsObjectMultiObserver> csObjectMultiObserverCreateWithRequiredSort(PbSort* sort);
void csObjectMultiObserverUpdateAddSignalable(CsObjectMultiObserver* obs, PbSignalable* signalable);
void csObjectMultiObserverUpdateDelSignalable(CsObjectMultiObserver* obs, PbSignalable* signalable);

New<PbSort> csObjectMultiObserverRequiredSort(CsObjectMultiObserver* obs);
int csObjectMultiObserverHasRequiredSort(CsObjectMultiObserver* obs);
void csObjectMultiObserverSetRequiredSort(CsObjectMultiObserver* obs, PbSort* sort);
void csObjectMultiObserverDelRequiredSort(CsObjectMultiObserver* obs);

New<PbVector> csObjectMultiObserverObservedNamesVector(CsObjectMultiObserver* obs);
void csObjectMultiObserverSetObservedNamesVector(CsObjectMultiObserver* obs, PbVector* vec);
void csObjectMultiObserverClearObservedNames(CsObjectMultiObserver* obs);
int64_t csObjectMultiObserverObservedNamesLength(CsObjectMultiObserver* obs);
New<PbString> csObjectMultiObserverObservedNameAt(CsObjectMultiObserver* obs, int64_t idx);
int csObjectMultiObserverHasObservedName(CsObjectMultiObserver* obs, PbString* name);
void csObjectMultiObserverSetObservedName(CsObjectMultiObserver* obs, PbString* name);
void csObjectMultiObserverDelObservedName(CsObjectMultiObserver* obs, PbString* name);
New<PbVector> csObjectMultiObserverFixedObjectsVector(CsObjectMultiObserver* obs);
void csObjectMultiObserverSetFixedObjectsVector(CsObjectMultiObserver* obs, PbVector* vec);
void csObjectMultiObserverClearFixedObjects(CsObjectMultiObserver* obs);
int64_t csObjectMultiObserverFixedObjectsLength(CsObjectMultiObserver* obs);
New<PbObj> csObjectMultiObserverFixedObjectAt(CsObjectMultiObserver* obs, int64_t idx);
int csObjectMultiObserverHasFixedObject(CsObjectMultiObserver* obs, PbObj* obj);
void csObjectMultiObserverSetFixedObject(CsObjectMultiObserver* obs, PbObj* obj);
void csObjectMultiObserverDelFixedObject(CsObjectMultiObserver* obs, PbObj* obj);
void csObjectMultiObserverConfigure(CsObjectMultiObserver* obs, PbVector* optionalNames, PbVector* optionalObjects);

New<PbDict> csObjectMultiObserverObjectsDict(CsObjectMultiObserver* obs);  // each object is its own key
New<PbVector> csObjectMultiObserverObjectsVector(CsObjectMultiObserver* obs);

// The observer itself, which the object table holds while the handle lives.
PB_TYPE(CsObjectMultiObserverImp, cs___ObjectMultiObserverImp, cs, CS___OBJECT_MULTI_OBSERVER_IMP);
New<CsObjectMultiObserverImp> cs___ObjectMultiObserverImpCreate();
void cs___ObjectMultiObserverImpHalt(CsObjectMultiObserverImp* imp);
void cs___ObjectMultiObserverImpSetObjectTable(CsObjectMultiObserverImp* imp, PbDict* objectTable);
}
