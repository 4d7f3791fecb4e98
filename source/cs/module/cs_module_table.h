// The modules that have a backend, and so take part in the configuration. Any thread may call. A name that
// pbModuleNameOk refuses ends the process.
#pragma once
#include "cs/module/cs_module_backend.h"

struct PbVector;

extern "C" {
// Both in the order of the modules' names.
New<PbVector> csModuleTableModulesVector();
New<PbVector> csModuleTableModuleNamesVector();

int csModuleTableHasModuleName(PbString* moduleName);
int csModuleTableHasModule(PbModule* module);

// These call the module's backend. Without a backend or an answer, the configuration and the information are empty
// stores, the status is null, and setting does nothing.
New<PbStore> csModuleConfigByModuleName(PbString* moduleName, int includeDefaults, int includePrivate);
New<PbStore> csModuleConfigByModule(PbModule* module, int includeDefaults, int includePrivate);
void csModuleSetConfigByModuleName(PbString* moduleName, PbStore* config);
void csModuleSetConfigByModule(PbModule* module, PbStore* config);
New<PbStore> csModuleInfoByModuleName(PbString* moduleName);
New<PbStore> csModuleInfoByModule(PbModule* module);
New<CsStatus> csModuleStatusByModuleName(PbString* moduleName);
New<CsStatus> csModuleStatusByModule(PbModule* module);

// The table's entry for one module, with the callbacks of its backend. The functions call them, and return null where a
// callback is missing.
PB_TYPE(CsModuleRecord, cs___ModuleRecord, cs, CS___MODULE_RECORD);
New<CsModuleRecord> cs___ModuleRecordCreate(PbModule* module, CsModuleBackendConfigFunc config,
                                            CsModuleBackendSetConfigFunc setConfig, CsModuleBackendInfoFunc info,
                                            CsModuleBackendStatusFunc status, PbObj* userData);
New<PbModule> cs___ModuleRecordModule(CsModuleRecord* rec);
New<PbStore> cs___ModuleRecordConfig(CsModuleRecord* rec, int includeDefaults, int includePrivate);
void cs___ModuleRecordSetConfig(CsModuleRecord* rec, PbStore* config);
New<PbStore> cs___ModuleRecordInfo(CsModuleRecord* rec);
New<CsStatus> cs___ModuleRecordStatus(CsModuleRecord* rec);

void cs___ModuleTableStartup();
void cs___ModuleTableShutdown();

// Adding a second record for a module, or deleting one that is not in the table, ends the process.
void cs___ModuleTableAddRecord(CsModuleRecord* rec);
void cs___ModuleTableDelRecord(CsModuleRecord* rec);

// These return null for a module without a backend.
New<CsModuleRecord> cs___ModuleTableRecordByModuleName(PbString* moduleName);
New<CsModuleRecord> cs___ModuleTableRecordByModule(PbModule* module);
}
