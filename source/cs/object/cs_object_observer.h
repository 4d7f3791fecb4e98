// Follows one configured object by its name, as a component does that names another one in its configuration. The
// object may also be given directly, which goes before the name; and a sort may be required of it. Register with the
// update signal first, then ask for the object.
#pragma once
#include "pb/object/pb_object.h"

struct CsObjectRecord;
struct PbDict;
struct PbSignalable;

extern "C" {
PB_TYPE(CsObjectObserver, csObjectObserver, cs, CS_OBJECT_OBSERVER);
New<CsObjectObserver> csObjectObserverCreate();
New<CsObjectObserver> csObjectObserverCreateWithRequiredSort(PbSort* sort);
void csObjectObserverUpdateAddSignalable(CsObjectObserver* obs, PbSignalable* signalable);
void csObjectObserverUpdateDelSignalable(CsObjectObserver* obs, PbSignalable* signalable);

New<PbSort> csObjectObserverRequiredSort(CsObjectObserver* obs);
int csObjectObserverHasRequiredSort(CsObjectObserver* obs);
void csObjectObserverSetRequiredSort(CsObjectObserver* obs, PbSort* sort);
void csObjectObserverDelRequiredSort(CsObjectObserver* obs);
New<PbString> csObjectObserverObservedName(CsObjectObserver* obs);
int csObjectObserverHasObservedName(CsObjectObserver* obs);
void csObjectObserverSetObservedName(CsObjectObserver* obs, PbString* name);
void csObjectObserverDelObservedName(CsObjectObserver* obs);
New<PbObj> csObjectObserverFixedObject(CsObjectObserver* obs);
int csObjectObserverHasFixedObject(CsObjectObserver* obs);
void csObjectObserverSetFixedObject(CsObjectObserver* obs, PbObj* obj);
void csObjectObserverDelFixedObject(CsObjectObserver* obs);

int csObjectObserverConfigured(CsObjectObserver* obs);  // whether a name or an object is given, found or not
void csObjectObserverConfigure(CsObjectObserver* obs, PbString* optionalName, PbObj* optionalObject);
New<PbObj> csObjectObserverObject(CsObjectObserver* obs);  // null when nothing is found
int csObjectObserverHasObject(CsObjectObserver* obs);
New<CsObjectRecord> csObjectObserverRecord(CsObjectObserver* obs);
int csObjectObserverHasRecord(CsObjectObserver* obs);

// The observer itself, which the object table holds while the handle lives.
PB_TYPE(CsObjectObserverImp, cs___ObjectObserverImp, cs, CS___OBJECT_OBSERVER_IMP);
New<CsObjectObserverImp> cs___ObjectObserverImpCreate();
void cs___ObjectObserverImpHalt(CsObjectObserverImp* imp);
void cs___ObjectObserverImpSetObjectTable(CsObjectObserverImp* imp, PbDict* objectTable);
}
