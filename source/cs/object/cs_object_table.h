// The configured objects, each under one name. Observers follow them: they are told of all changes of a batch at once,
// when it ends.
#pragma once
#include "pb/object/pb_object.h"

struct CsObjectDomainObserverImp;
struct CsObjectMultiObserverImp;
struct CsObjectObserverImp;
struct CsObjectRecord;
struct PbSignalable;
struct PbVector;

extern "C" {
New<PbVector> csObjectTableRecordsVector();  // both in the order of the names
New<PbVector> csObjectTableRecordsVectorBySort(PbSort* sort);
New<CsObjectRecord> csObjectTableLookupRecordByName(PbString* name);  // these are null when there is none
New<CsObjectRecord> csObjectTableLookupRecordByObject(PbObj* object);
New<PbObj> csObjectTableLookupObjectByName(PbString* name);
New<PbObj> csObjectTableLookupObjectByNameAndSort(PbString* name, PbSort* sort);
New<PbString> csObjectTableLookupNameByObject(PbObj* object);

void csObjectTableSet(CsObjectRecord* rec);  // replaces the records that have its name or its object
void csObjectTableDelByName(PbString* name);
void csObjectTableDelByObject(PbObj* object);

void csObjectTableUpdateAddSignalable(PbSignalable* signalable);  // for the next change
void csObjectTableUpdateDelSignalable(PbSignalable* signalable);

void cs___ObjectTableStartup();
void cs___ObjectTableHalt();  // empties the table for good
void cs___ObjectTableShutdown();
void cs___ObjectTableUpdateBegin();  // of a batch; they nest
void cs___ObjectTableUpdateEnd();

// Each is given the table at once and after every change, through its function SetObjectTable: a dictionary from names
// to records.
void cs___ObjectTableObjectObserverImpRegister(CsObjectObserverImp* imp);
void cs___ObjectTableObjectObserverImpUnregister(CsObjectObserverImp* imp);
void cs___ObjectTableObjectMultiObserverImpRegister(CsObjectMultiObserverImp* imp);
void cs___ObjectTableObjectMultiObserverImpUnregister(CsObjectMultiObserverImp* imp);
void cs___ObjectTableObjectDomainObserverImpRegister(CsObjectDomainObserverImp* imp);
void cs___ObjectTableObjectDomainObserverImpUnregister(CsObjectDomainObserverImp* imp);
}
