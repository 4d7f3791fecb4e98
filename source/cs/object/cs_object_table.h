// The configured objects of the running system, each under one name. The table holds them. Observers are told of a
// change at once, or, while a batch is open, of all changes together when it ends.
//
// Any thread may call. A name that csObjectRecordNameOk refuses ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct CsObjectDomainObserverImp;
struct CsObjectMultiObserverImp;
struct CsObjectObserverImp;
struct CsObjectRecord;
struct PbSignalable;
struct PbVector;

extern "C" {
// Both in the order of the names.
New<PbVector> csObjectTableRecordsVector();
New<PbVector> csObjectTableRecordsVectorBySort(PbSort* sort);

// These return null if there is no such entry. They see each change at once, also during a batch, and may be called
// under any lock.
New<CsObjectRecord> csObjectTableLookupRecordByName(PbString* name);
New<CsObjectRecord> csObjectTableLookupRecordByObject(PbObj* object);
New<PbObj> csObjectTableLookupObjectByName(PbString* name);
New<PbObj> csObjectTableLookupObjectByNameAndSort(PbString* name, PbSort* sort);
New<PbString> csObjectTableLookupNameByObject(PbObj* object);

// Enters the record in place of those that have its name or its object. Ignored once the module has begun to stop.
void csObjectTableSet(CsObjectRecord* rec);

// These do nothing if there is no such entry.
void csObjectTableDelByName(PbString* name);
void csObjectTableDelByObject(PbObj* object);

// One wake-up, at the next change outside a batch or at the end of the next batch.
void csObjectTableUpdateAddSignalable(PbSignalable* signalable);
void csObjectTableUpdateDelSignalable(PbSignalable* signalable);

// For the configuration: all records, or only those that it has not been given yet, and whether anything has been
// entered or deleted since.
New<PbVector> cs___ObjectTableRecordsForConfigVector(int onlyNew);
int cs___ObjectTableHasNewsForConfig();

// Steps of the module's start-up and shutdown. Halt empties the table for good.
void cs___ObjectTableStartup();
void cs___ObjectTableHalt();
void cs___ObjectTableShutdown();

// Open and close a batch. Batches nest, and all threads share them. An End without a Begin ends the process.
void cs___ObjectTableUpdateBegin();
void cs___ObjectTableUpdateEnd();

// A registered observer is held by the table. Its function SetObjectTable gets a dictionary from names to records, at
// once and after every change, but not before an open batch has ended. Registering twice, or unregistering what is not
// registered, ends the process.
void cs___ObjectTableObjectObserverImpRegister(CsObjectObserverImp* imp);
void cs___ObjectTableObjectObserverImpUnregister(CsObjectObserverImp* imp);
void cs___ObjectTableObjectMultiObserverImpRegister(CsObjectMultiObserverImp* imp);
void cs___ObjectTableObjectMultiObserverImpUnregister(CsObjectMultiObserverImp* imp);
void cs___ObjectTableObjectDomainObserverImpRegister(CsObjectDomainObserverImp* imp);
void cs___ObjectTableObjectDomainObserverImpUnregister(CsObjectDomainObserverImp* imp);
}
