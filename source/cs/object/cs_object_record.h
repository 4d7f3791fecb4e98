// The entry of an object in the object table: the object under a name, with what the configuration keeps beside the
// object's own settings. A record in the table never changes. Two records are never equal, whatever they hold.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct TrAnchor;
struct TrMark;
struct TrStream;

extern "C" {
int csObjectRecordNameOk(PbString* name);  // letters A-Z and a-z, digits, "_", "-" and "."
New<PbString> csObjectRecordNameRandom();

PB_TYPE(CsObjectRecord, csObjectRecord, cs, CS_OBJECT_RECORD);
New<CsObjectRecord> csObjectRecordCreate(PbString* name, PbObj* object);
New<CsObjectRecord> csObjectRecordCreateWithRandomName(PbObj* object);
New<CsObjectRecord> csObjectRecordCreateFrom(CsObjectRecord* source);

New<PbString> csObjectRecordName(CsObjectRecord* rec);
void csObjectRecordSetName(CsObjectRecord** rec, PbString* name);
void csObjectRecordSetNameRandom(CsObjectRecord** rec);
New<PbObj> csObjectRecordObject(CsObjectRecord* rec);
PbSort* csObjectRecordObjectSort(CsObjectRecord* rec);
void csObjectRecordSetObject(CsObjectRecord** rec, PbObj* object);
int csObjectRecordVisible(CsObjectRecord* rec);
void csObjectRecordSetVisible(CsObjectRecord** rec, int visible);
int csObjectRecordProtected(CsObjectRecord* rec);  // stays when a configuration without it is applied
void csObjectRecordSetProtected(CsObjectRecord** rec, int isProtected);
int csObjectRecordTrMark(CsObjectRecord* rec);  // whether its trace carries a mark
void csObjectRecordSetTrMark(CsObjectRecord** rec, int trMark);
New<PbString> csObjectRecordComment(CsObjectRecord* rec);
int csObjectRecordHasComment(CsObjectRecord* rec);
void csObjectRecordSetComment(CsObjectRecord** rec, PbString* comment);
void csObjectRecordDelComment(CsObjectRecord** rec);
New<PbStore> csObjectRecordMetaData(CsObjectRecord* rec);
void csObjectRecordSetMetaData(CsObjectRecord** rec, PbStore* metaData);

New<TrStream> cs___ObjectRecordTrace(CsObjectRecord* rec, TrAnchor* optionalAnchor, TrMark* optionalMark);
}
