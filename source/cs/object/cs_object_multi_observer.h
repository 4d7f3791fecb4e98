// Follows a set of configured objects: those that some names lead to in the object table, and some fixed ones that are
// given directly. Register with the update signal first, then ask for the objects.
//
// Any thread may call. Changes arrive as they do for a single observer (cs_object_observer.h).
#pragma once
#include "pb/object/pb_object.h"

struct PbDict;
struct PbSignalable;
struct PbVector;

extern "C" {
PB_TYPE(CsObjectMultiObserver, csObjectMultiObserver, cs, CS_OBJECT_MULTI_OBSERVER);
New<CsObjectMultiObserver> csObjectMultiObserverCreate();
New<CsObjectMultiObserver> csObjectMultiObserverCreateWithRequiredSort(PbSort* sort);

// One wake-up, the next time the set of found objects changes.
void csObjectMultiObserverUpdateAddSignalable(CsObjectMultiObserver* obs, PbSignalable* signalable);
void csObjectMultiObserverUpdateDelSignalable(CsObjectMultiObserver* obs, PbSignalable* signalable);

// Objects of other sorts are left out of the result, also fixed ones. Null if any sort will do.
New<PbSort> csObjectMultiObserverRequiredSort(CsObjectMultiObserver* obs);
int csObjectMultiObserverHasRequiredSort(CsObjectMultiObserver* obs);
void csObjectMultiObserverSetRequiredSort(CsObjectMultiObserver* obs, PbSort* sort);
void csObjectMultiObserverDelRequiredSort(CsObjectMultiObserver* obs);

// The names, sorted and each only once. A vector with a name that csObjectRecordNameOk refuses ends the process.
New<PbVector> csObjectMultiObserverObservedNamesVector(CsObjectMultiObserver* obs);
void csObjectMultiObserverSetObservedNamesVector(CsObjectMultiObserver* obs, PbVector* vec);
void csObjectMultiObserverClearObservedNames(CsObjectMultiObserver* obs);
int64_t csObjectMultiObserverObservedNamesLength(CsObjectMultiObserver* obs);
New<PbString> csObjectMultiObserverObservedNameAt(CsObjectMultiObserver* obs, int64_t idx);
int csObjectMultiObserverHasObservedName(CsObjectMultiObserver* obs, PbString* name);
void csObjectMultiObserverSetObservedName(CsObjectMultiObserver* obs, PbString* name);
void csObjectMultiObserverDelObservedName(CsObjectMultiObserver* obs, PbString* name);

// The fixed objects, each only once, in the order of pbObjCompare.
New<PbVector> csObjectMultiObserverFixedObjectsVector(CsObjectMultiObserver* obs);
void csObjectMultiObserverSetFixedObjectsVector(CsObjectMultiObserver* obs, PbVector* vec);
void csObjectMultiObserverClearFixedObjects(CsObjectMultiObserver* obs);
int64_t csObjectMultiObserverFixedObjectsLength(CsObjectMultiObserver* obs);
New<PbObj> csObjectMultiObserverFixedObjectAt(CsObjectMultiObserver* obs, int64_t idx);
int csObjectMultiObserverHasFixedObject(CsObjectMultiObserver* obs, PbObj* obj);
void csObjectMultiObserverSetFixedObject(CsObjectMultiObserver* obs, PbObj* obj);
void csObjectMultiObserverDelFixedObject(CsObjectMultiObserver* obs, PbObj* obj);

// Replaces the names, then the fixed objects. Null stands for an empty vector.
void csObjectMultiObserverConfigure(CsObjectMultiObserver* obs, PbVector* optionalNames, PbVector* optionalObjects);

// The objects that are found now, perhaps none. In the dictionary each object is its own key.
New<PbDict> csObjectMultiObserverObjectsDict(CsObjectMultiObserver* obs);
New<PbVector> csObjectMultiObserverObjectsVector(CsObjectMultiObserver* obs);

// The observer's state, which the object table holds from Create until Halt. The handle halts it when it is freed.
PB_TYPE(CsObjectMultiObserverImp, cs___ObjectMultiObserverImp, cs, CS___OBJECT_MULTI_OBSERVER_IMP);
New<CsObjectMultiObserverImp> cs___ObjectMultiObserverImpCreate();
void cs___ObjectMultiObserverImpHalt(CsObjectMultiObserverImp* imp);
void cs___ObjectMultiObserverImpSetObjectTable(CsObjectMultiObserverImp* imp, PbDict* objectTable);
}
