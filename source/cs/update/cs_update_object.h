// An object of a stored configuration, as an update sees it. A wrapped one has the sort and configuration of what it
// stands for, and a wrapped mode.
#pragma once
#include "cs/base/cs_wrapped_mode.h"

struct PbStore;

extern "C" {
PB_TYPE(CsUpdateObject, csUpdateObject, cs, CS_UPDATE_OBJECT);
New<CsUpdateObject> csUpdateObjectCreate(PbString* sortName);
New<CsUpdateObject> csUpdateObjectCreateFrom(CsUpdateObject* source);
New<PbStore> csUpdateObjectStore(CsUpdateObject* uo);
New<CsUpdateObject> csUpdateObjectTryRestore(PbStore* store);  // null without a valid sort name

New<PbString> csUpdateObjectSortName(CsUpdateObject* uo);
void csUpdateObjectSetSortName(CsUpdateObject** uo, PbString* sortName);
int csUpdateObjectProtected(CsUpdateObject* uo);
void csUpdateObjectSetProtected(CsUpdateObject** uo, int isProtected);
int csUpdateObjectVisible(CsUpdateObject* uo);
void csUpdateObjectSetVisible(CsUpdateObject** uo, int visible);
int64_t csUpdateObjectWrappedMode(CsUpdateObject* uo);  // -1 for none
int csUpdateObjectHasWrappedMode(CsUpdateObject* uo);
void csUpdateObjectSetWrappedMode(CsUpdateObject** uo, int64_t wm);
void csUpdateObjectDelWrappedMode(CsUpdateObject** uo);
New<PbString> csUpdateObjectComment(CsUpdateObject* uo);
int csUpdateObjectHasComment(CsUpdateObject* uo);
void csUpdateObjectSetComment(CsUpdateObject** uo, PbString* comment);
void csUpdateObjectDelComment(CsUpdateObject** uo);
New<PbStore> csUpdateObjectConfig(CsUpdateObject* uo);
void csUpdateObjectSetConfig(CsUpdateObject** uo, PbStore* config);
New<PbStore> csUpdateObjectMetaData(CsUpdateObject* uo);
void csUpdateObjectSetMetaData(CsUpdateObject** uo, PbStore* metaData);

void cs___UpdateObjectStartup();
void cs___UpdateObjectShutdown();
}
