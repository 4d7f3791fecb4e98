// A stored configuration on its way to the present form. The updates that modules register (cs_update_backend.h) read
// and rewrite it through these functions; no running object is touched.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too. An invalid
// name of a module, object or sort ends the process.
#pragma once
#include "cs/update/cs_update_object.h"
#include "cs/update/cs_update_objects.h"

struct PbModuleVersion;

extern "C" {
PB_TYPE(CsUpdate, csUpdate, cs, CS_UPDATE);
New<CsUpdate> csUpdateCreate(PbStore* current);
New<CsUpdate> csUpdateCreateFrom(CsUpdate* source);

// The whole configuration, with all changes so far.
New<PbStore> csUpdateCurrent(CsUpdate* upd);
void csUpdateSetCurrent(Ref<CsUpdate>* upd, PbStore* current);

// The version of a module that the configuration was written for. Null if no valid version is stored.
New<PbModuleVersion> csUpdateModuleVersion(CsUpdate* upd, PbModule* module);
New<PbModuleVersion> csUpdateModuleVersionByName(CsUpdate* upd, PbString* moduleName);
void csUpdateSetModuleVersion(Ref<CsUpdate>* upd, PbModule* module, PbModuleVersion* ver);
void csUpdateSetModuleVersionByName(Ref<CsUpdate>* upd, PbString* moduleName, PbModuleVersion* ver);
void csUpdateDelModuleVersion(Ref<CsUpdate>* upd, PbModule* module);
void csUpdateDelModuleVersionByName(Ref<CsUpdate>* upd, PbString* moduleName);

// Null if there is no such entry, or if it has no valid sort name.
New<CsUpdateObject> csUpdateObject(CsUpdate* upd, PbString* objectName);

// Adds or replaces an entry. A replaced one keeps its member "trMark", and what csUpdateObject could not read.
void csUpdateSetObject(Ref<CsUpdate>* upd, PbString* objectName, CsUpdateObject* uo);
void csUpdateDelObject(Ref<CsUpdate>* upd, PbString* objectName);

// The valid entries as they are now. A wrapped object counts under the sort that it stands for.
New<CsUpdateObjects> csUpdateObjects(CsUpdate* upd);
New<CsUpdateObjects> csUpdateObjectsBySort(CsUpdate* upd, PbSort* sort);
New<CsUpdateObjects> csUpdateObjectsBySortName(CsUpdate* upd, PbString* sortName);

void cs___UpdateStartup();
void cs___UpdateShutdown();
}
