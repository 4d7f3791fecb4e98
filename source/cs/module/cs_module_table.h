// The modules that take part in the configuration, by name, and the calls of their callbacks.
#pragma once
#include "cs/module/cs_module_backend.h"

struct PbVector;

extern "C" {
New<PbVector> csModuleTableModulesVector();  // both in the order of the names
New<PbVector> csModuleTableModuleNamesVector();
int csModuleTableHasModuleName(PbString* moduleName);
int csModuleTableHasModule(PbModule* module);

// What a module doesn't give is an empty store, and no status.
New<PbStore> csModuleConfigByModuleName(PbString* moduleName, int includeDefaults, int includePrivate);
New<PbStore> csModuleConfigByModule(PbModule* module, int includeDefaults, int includePrivate);
void csModuleSetConfigByModuleName(PbString* moduleName, PbStore* config);
void csModuleSetConfigByModule(PbModule* module, PbStore* config);
New<PbStore> csModuleInfoByModuleName(PbString* moduleName);
New<PbStore> csModuleInfoByModule(PbModule* module);
New<CsStatus> csModuleStatusByModuleName(PbString* moduleName);
New<CsStatus> csModuleStatusByModule(PbModule* module);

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
void cs___ModuleTableAddRecord(CsModuleRecord* rec);
void cs___ModuleTableDelRecord(CsModuleRecord* rec);
New<CsModuleRecord> cs___ModuleTableRecordByModuleName(PbString* moduleName);  // null when it is not registered
New<CsModuleRecord> cs___ModuleTableRecordByModule(PbModule* module);
}
