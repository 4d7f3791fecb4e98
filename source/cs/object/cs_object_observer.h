// Follows one configured object, for a component that names another one in its settings. The other object may appear,
// vanish or be replaced at any time. Register with the update signal first, then ask for the object.
//
// Any thread may call. A setter takes effect before it returns. Changes of the object table arrive when its batch ends;
// only an observer that was created during a batch looks into the table as it is at that moment.
//
// Creating and freeing an observer takes the object table's lock.
#pragma once
#include "pb/object/pb_object.h"

struct CsObjectRecord;
struct PbDict;
struct PbSignalable;

extern "C" {
PB_TYPE(CsObjectObserver, csObjectObserver, cs, CS_OBJECT_OBSERVER);
New<CsObjectObserver> csObjectObserverCreate();
New<CsObjectObserver> csObjectObserverCreateWithRequiredSort(PbSort* sort);

// One wake-up, the next time the found object or its record changes. Applying a configuration gives an object a new
// record, so the wake-up may come while the object stays the same.
void csObjectObserverUpdateAddSignalable(CsObjectObserver* obs, PbSignalable* signalable);
void csObjectObserverUpdateDelSignalable(CsObjectObserver* obs, PbSignalable* signalable);

// An object of another sort counts as not found, also a fixed one. Null if any sort will do.
New<PbSort> csObjectObserverRequiredSort(CsObjectObserver* obs);
int csObjectObserverHasRequiredSort(CsObjectObserver* obs);
void csObjectObserverSetRequiredSort(CsObjectObserver* obs, PbSort* sort);
void csObjectObserverDelRequiredSort(CsObjectObserver* obs);

// The name to look for in the object table, or null. Setting one that csObjectRecordNameOk refuses ends the process.
New<PbString> csObjectObserverObservedName(CsObjectObserver* obs);
int csObjectObserverHasObservedName(CsObjectObserver* obs);
void csObjectObserverSetObservedName(CsObjectObserver* obs, PbString* name);
void csObjectObserverDelObservedName(CsObjectObserver* obs);

// An object that is given directly, or null. While there is one, the name is ignored.
New<PbObj> csObjectObserverFixedObject(CsObjectObserver* obs);
int csObjectObserverHasFixedObject(CsObjectObserver* obs);
void csObjectObserverSetFixedObject(CsObjectObserver* obs, PbObj* obj);
void csObjectObserverDelFixedObject(CsObjectObserver* obs);

// Whether a name or a fixed object is set, found or not.
int csObjectObserverConfigured(CsObjectObserver* obs);

// Sets the name and the fixed object in one step. Null deletes each.
void csObjectObserverConfigure(CsObjectObserver* obs, PbString* optionalName, PbObj* optionalObject);

// Null when nothing is found.
New<PbObj> csObjectObserverObject(CsObjectObserver* obs);
int csObjectObserverHasObject(CsObjectObserver* obs);

// The found object's entry in the table. Null when nothing is found, and for a fixed object.
New<CsObjectRecord> csObjectObserverRecord(CsObjectObserver* obs);
int csObjectObserverHasRecord(CsObjectObserver* obs);

// The observer's state, which the object table holds from Create until Halt. The handle halts it when it is freed.
PB_TYPE(CsObjectObserverImp, cs___ObjectObserverImp, cs, CS___OBJECT_OBSERVER_IMP);
New<CsObjectObserverImp> cs___ObjectObserverImpCreate();
void cs___ObjectObserverImpHalt(CsObjectObserverImp* imp);
void cs___ObjectObserverImpSetObjectTable(CsObjectObserverImp* imp, PbDict* objectTable);
}
