// A stored configuration on its way to the present form. Updates read and rewrite it through these functions.
#pragma once
#include "cs/update/cs_update_object.h"
#include "cs/update/cs_update_objects.h"

struct PbModuleVersion;

extern "C" {
PB_TYPE(CsUpdate, csUpdate, cs, CS_UPDATE);
New<CsUpdate> csUpdateCreate(PbStore* current);
New<CsUpdate> csUpdateCreateFrom(CsUpdate* source);
New<PbStore> csUpdateCurrent(CsUpdate* upd);
void csUpdateSetCurrent(CsUpdate** upd, PbStore* current);

// The version of a module that the configuration is for; null when none is stored.
New<PbModuleVersion> csUpdateModuleVersion(CsUpdate* upd, PbModule* module);
New<PbModuleVersion> csUpdateModuleVersionByName(CsUpdate* upd, PbString* moduleName);
void csUpdateSetModuleVersion(CsUpdate** upd, PbModule* module, PbModuleVersion* ver);
void csUpdateSetModuleVersionByName(CsUpdate** upd, PbString* moduleName, PbModuleVersion* ver);
void csUpdateDelModuleVersion(CsUpdate** upd, PbModule* module);
void csUpdateDelModuleVersionByName(CsUpdate** upd, PbString* moduleName);

New<CsUpdateObject> csUpdateObject(CsUpdate* upd, PbString* objectName);
void csUpdateSetObject(CsUpdate** upd, PbString* objectName, CsUpdateObject* uo);
void csUpdateDelObject(CsUpdate** upd, PbString* objectName);
New<CsUpdateObjects> csUpdateObjects(CsUpdate* upd);
New<CsUpdateObjects> csUpdateObjectsBySort(CsUpdate* upd, PbSort* sort);
New<CsUpdateObjects> csUpdateObjectsBySortName(CsUpdate* upd, PbString* sortName);

void cs___UpdateStartup();
void cs___UpdateShutdown();
}
