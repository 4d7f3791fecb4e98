// The entry of an object in the object table: the object under a name, with what the configuration keeps beside the
// object's own settings. Two different records are never equal, whatever they hold.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too. So changing
// a record does not change the table; csObjectTableSet does.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct TrAnchor;
struct TrMark;
struct TrStream;

extern "C" {
// A name consists of the letters A-Z and a-z, digits, "_", "-" and ".". Giving a record another name ends the process.
int csObjectRecordNameOk(PbString* name);
New<PbString> csObjectRecordNameRandom();

// A new record is visible and not protected, and has no trace mark, no comment and empty meta data.
PB_TYPE(CsObjectRecord, csObjectRecord, cs, CS_OBJECT_RECORD);
New<CsObjectRecord> csObjectRecordCreate(PbString* name, PbObj* object);
New<CsObjectRecord> csObjectRecordCreateWithRandomName(PbObj* object);
New<CsObjectRecord> csObjectRecordCreateFrom(CsObjectRecord* source);

New<PbString> csObjectRecordName(CsObjectRecord* rec);
void csObjectRecordSetName(Ref<CsObjectRecord>* rec, PbString* name);
void csObjectRecordSetNameRandom(Ref<CsObjectRecord>* rec);
New<PbObj> csObjectRecordObject(CsObjectRecord* rec);
PbSort* csObjectRecordObjectSort(CsObjectRecord* rec);
void csObjectRecordSetObject(Ref<CsObjectRecord>* rec, PbObj* object);

// Stored and traced; module cs does not act on it.
int csObjectRecordVisible(CsObjectRecord* rec);
void csObjectRecordSetVisible(Ref<CsObjectRecord>* rec, int visible);

// A protected object stays in the table when a configuration without it is applied.
int csObjectRecordProtected(CsObjectRecord* rec);
void csObjectRecordSetProtected(Ref<CsObjectRecord>* rec, int isProtected);

// Whether the table gives the record's trace stream a mark (tr_mark.h).
int csObjectRecordTrMark(CsObjectRecord* rec);
void csObjectRecordSetTrMark(Ref<CsObjectRecord>* rec, int trMark);

// Null if there is none.
New<PbString> csObjectRecordComment(CsObjectRecord* rec);
int csObjectRecordHasComment(CsObjectRecord* rec);
void csObjectRecordSetComment(Ref<CsObjectRecord>* rec, PbString* comment);
void csObjectRecordDelComment(Ref<CsObjectRecord>* rec);

New<PbStore> csObjectRecordMetaData(CsObjectRecord* rec);
void csObjectRecordSetMetaData(Ref<CsObjectRecord>* rec, PbStore* metaData);

// For whoever judges settings (pb_store_reading.h): from now on, this thread takes a setting that names an object for a
// mistake unless the store has a member of that name. The store must live until the next call. Null ends it.
void cs___ObjectRecordExpectNames(PbStore* optionalNames);

// Creates a trace stream that shows the record's fields and is linked to the object's own stream.
New<TrStream> cs___ObjectRecordTrace(CsObjectRecord* rec, TrAnchor* optionalAnchor, TrMark* optionalMark);
}
