/*
 * Keeps one record for each module name and passes requests for settings, information and status
 * to the callbacks in it. A request by module is turned into one by name, the name finds the
 * record, and the record's function calls the callback with the stored userData. All table
 * functions share one pointer, so cs___ModuleTableStartup must run before them and
 * cs___ModuleTableShutdown after them.
 */
#include "cs/module/cs_module_table.h"
#include "cs/sort/cs_record_table.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"

// The fields are written in cs___ModuleRecordCreate and not changed later, so a thread that holds
// a record reads them without a lock. The record keeps the module and userData alive for as long
// as it lives itself.
struct CsModuleRecord : pb::Object<CsModuleRecord, cs___sort_CS___MODULE_RECORD> {
    Ref<PbModule> module;
    CsModuleBackendConfigFunc config;
    CsModuleBackendSetConfigFunc setConfig;
    CsModuleBackendInfoFunc info;
    CsModuleBackendStatusFunc status;
    Ref<PbObj> userData;
};

PB_DEFINE_TYPE(CsModuleRecord, cs___ModuleRecord, cs, CS___MODULE_RECORD);

New<CsModuleRecord> cs___ModuleRecordCreate(PbModule* module, CsModuleBackendConfigFunc config,
                                            CsModuleBackendSetConfigFunc setConfig, CsModuleBackendInfoFunc info,
                                            CsModuleBackendStatusFunc status, PbObj* userData) {
    PB_CHECK( module );
    Ref<CsModuleRecord> rec = pb::make<CsModuleRecord>();
    rec->module = module;
    rec->config = config;
    rec->setConfig = setConfig;
    rec->info = info;
    rec->status = status;
    rec->userData = userData;
    return rec;
}

New<PbModule> cs___ModuleRecordModule(CsModuleRecord* rec) {
    PB_CHECK( rec );
    return rec->module;
}

// The callbacks.
New<PbStore> cs___ModuleRecordConfig(CsModuleRecord* rec, int includeDefaults, int includePrivate) {
    PB_CHECK( rec );
    // The comparisons turn any nonzero flag into 1, so a caller's 4 reaches the callback as 1.
    return rec->config ? rec->config(rec->userData, includeDefaults != 0, includePrivate != 0) : nullptr;
}

void cs___ModuleRecordSetConfig(CsModuleRecord* rec, PbStore* config) {
    PB_CHECK( rec );
    // Comes before the test for a callback, so a null config is refused even if the module ignores
    // settings.
    PB_CHECK( config );
    if (rec->setConfig) rec->setConfig(rec->userData, config);
}

New<PbStore> cs___ModuleRecordInfo(CsModuleRecord* rec) {
    PB_CHECK( rec );
    return rec->info ? rec->info(rec->userData) : nullptr;
}

New<CsStatus> cs___ModuleRecordStatus(CsModuleRecord* rec) {
    PB_CHECK( rec );
    return rec->status ? rec->status(rec->userData) : nullptr;
}

static cs::RecordTable<CsModuleRecord>* table;

void cs___ModuleTableStartup() { table = new cs::RecordTable<CsModuleRecord>; }

// The pointer is null before the table is destroyed, so a repeated call deletes null, which does
// nothing.
void cs___ModuleTableShutdown() { delete std::exchange(table, nullptr); }

void cs___ModuleTableAddRecord(CsModuleRecord* rec) {
    Ref<PbString> moduleName = pbModuleName(rec->module);
    // One call both tests and adds, which leaves no gap here between finding the name free and
    // taking it.
    bool isNew = table->tryAdd(moduleName, rec);
    PB_CHECK_AS("!pbDictHasStringKey( cs___ModulesDict, moduleName )", isNew);
}

// The name is worked out again from the module, so it must still be the one under which the record
// was added.
void cs___ModuleTableDelRecord(CsModuleRecord* rec) { table->remove(Ref(pbModuleName(rec->module)), rec); }

New<CsModuleRecord> cs___ModuleTableRecordByModuleName(PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    return table->find(moduleName);
}

New<CsModuleRecord> cs___ModuleTableRecordByModule(PbModule* module) {
    PB_CHECK( module );
    return cs___ModuleTableRecordByModuleName(Ref(pbModuleName(module)));
}

int csModuleTableHasModuleName(PbString* moduleName) {
    // The temporary Ref takes over the reference that the lookup returns and drops it once the
    // comparison is done.
    return Ref(cs___ModuleTableRecordByModuleName(moduleName)) != nullptr;
}

int csModuleTableHasModule(PbModule* module) { return Ref(cs___ModuleTableRecordByModule(module)) != nullptr; }

New<PbVector> csModuleTableModuleNamesVector() { return pbDictKeysVector(Ref(table->records())); }

New<PbVector> csModuleTableModulesVector() {
    Ref<PbDict> all = table->records();
    Ref<PbVector> modules = pbVectorCreate();
    // The values come in the order of their keys, the names, so this vector matches
    // csModuleTableModuleNamesVector.
    for (CsModuleRecord* rec : pb::elements<CsModuleRecord>(pbDictValuesVector(all)))
        pbVectorAppendObj(&modules, pbModuleObj(rec->module));
    return modules;
}

New<PbStore> csModuleConfigByModuleName(PbString* moduleName, int includeDefaults, int includePrivate) {
    // The reference held here keeps the record and its userData alive during the callback, even if
    // another thread frees the backend meanwhile. So a callback can still be running after its
    // backend is gone.
    Ref<CsModuleRecord> rec = cs___ModuleTableRecordByModuleName(moduleName);
    return pb::orEmpty(rec ? cs___ModuleRecordConfig(rec, includeDefaults, includePrivate) : nullptr);
}

New<PbStore> csModuleConfigByModule(PbModule* module, int includeDefaults, int includePrivate) {
    // Only the name counts: another PbModule with an equal name would reach the same record.
    return csModuleConfigByModuleName(Ref(pbModuleName(module)), includeDefaults, includePrivate);
}

void csModuleSetConfigByModuleName(PbString* moduleName, PbStore* config) {
    // Checked ahead of the lookup, so null is refused for a module without a backend too.
    PB_CHECK( config );
    Ref<CsModuleRecord> rec = cs___ModuleTableRecordByModuleName(moduleName);
    if (rec) cs___ModuleRecordSetConfig(rec, config);
}

void csModuleSetConfigByModule(PbModule* module, PbStore* config) {
    csModuleSetConfigByModuleName(Ref(pbModuleName(module)), config);
}

New<PbStore> csModuleInfoByModuleName(PbString* moduleName) {
    Ref<CsModuleRecord> rec = cs___ModuleTableRecordByModuleName(moduleName);
    return pb::orEmpty(rec ? cs___ModuleRecordInfo(rec) : nullptr);
}

New<PbStore> csModuleInfoByModule(PbModule* module) { return csModuleInfoByModuleName(Ref(pbModuleName(module))); }

New<CsStatus> csModuleStatusByModuleName(PbString* moduleName) {
    Ref<CsModuleRecord> rec = cs___ModuleTableRecordByModuleName(moduleName);
    // Null has two meanings for the caller: no backend, or a backend that gave no status.
    return rec ? cs___ModuleRecordStatus(rec) : nullptr;
}

New<CsStatus> csModuleStatusByModule(PbModule* module) { return csModuleStatusByModuleName(Ref(pbModuleName(module))); }
