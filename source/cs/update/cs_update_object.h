// The entry of one object in a stored configuration, as an update sees it. A wrapped object shows the sort and the
// configuration of the object that it stands for, and has a wrapped mode. So updates reach it like any other.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too. A sort name
// that is not an upper-case name ends the process.
#pragma once
#include "cs/base/cs_wrapped_mode.h"

struct PbStore;

extern "C" {
PB_TYPE(CsUpdateObject, csUpdateObject, cs, CS_UPDATE_OBJECT);

// A new entry is visible, not protected and not wrapped. Its configuration and meta data are empty.
New<CsUpdateObject> csUpdateObjectCreate(PbString* sortName);
New<CsUpdateObject> csUpdateObjectCreateFrom(CsUpdateObject* source);

// Store wraps the object if it has a wrapped mode. TryRestore unwraps it, and returns null without a valid sort name.
New<PbStore> csUpdateObjectStore(CsUpdateObject* uo);
New<CsUpdateObject> csUpdateObjectTryRestore(PbStore* store);

New<PbString> csUpdateObjectSortName(CsUpdateObject* uo);
void csUpdateObjectSetSortName(Ref<CsUpdateObject>* uo, PbString* sortName);
int csUpdateObjectProtected(CsUpdateObject* uo);
void csUpdateObjectSetProtected(Ref<CsUpdateObject>* uo, int isProtected);
int csUpdateObjectVisible(CsUpdateObject* uo);
void csUpdateObjectSetVisible(Ref<CsUpdateObject>* uo, int visible);

// One of CS_WRAPPED_MODE_*, or -1 if the object is not wrapped.
int64_t csUpdateObjectWrappedMode(CsUpdateObject* uo);
int csUpdateObjectHasWrappedMode(CsUpdateObject* uo);
void csUpdateObjectSetWrappedMode(Ref<CsUpdateObject>* uo, int64_t wm);
void csUpdateObjectDelWrappedMode(Ref<CsUpdateObject>* uo);

// Null if there is none.
New<PbString> csUpdateObjectComment(CsUpdateObject* uo);
int csUpdateObjectHasComment(CsUpdateObject* uo);
void csUpdateObjectSetComment(Ref<CsUpdateObject>* uo, PbString* comment);
void csUpdateObjectDelComment(Ref<CsUpdateObject>* uo);

New<PbStore> csUpdateObjectConfig(CsUpdateObject* uo);
void csUpdateObjectSetConfig(Ref<CsUpdateObject>* uo, PbStore* config);
New<PbStore> csUpdateObjectMetaData(CsUpdateObject* uo);
void csUpdateObjectSetMetaData(Ref<CsUpdateObject>* uo, PbStore* metaData);

void cs___UpdateObjectStartup();
void cs___UpdateObjectShutdown();
}
