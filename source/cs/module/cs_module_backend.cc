/*
 * Ties a module's registration to the lifetime of a handle: creation puts the callbacks into a
 * record and enters it in the module table, and the destructor takes the same record out.
 */
#include "cs/module/cs_module_backend.h"
#include "cs/module/cs_module_table.h"

struct CsModuleBackend : pb::Object<CsModuleBackend, cs___sort_CS_MODULE_BACKEND> {
    Ref<CsModuleRecord> rec;

    // Uses the table, so the last backend must be gone before cs___ModuleTableShutdown.
    ~CsModuleBackend() { cs___ModuleTableDelRecord(rec); }
};

PB_DEFINE_TYPE(CsModuleBackend, csModuleBackend, cs, CS_MODULE_BACKEND);

New<CsModuleBackend> csModuleBackendCreate(PbModule* module, CsModuleBackendConfigFunc config,
                                           CsModuleBackendSetConfigFunc setConfig, CsModuleBackendInfoFunc info,
                                           CsModuleBackendStatusFunc status, PbObj* userData) {
    Ref<CsModuleBackend> backend = pb::make<CsModuleBackend>();
    backend->rec = cs___ModuleRecordCreate(module, config, setConfig, info, status, userData);
    cs___ModuleTableAddRecord(backend->rec);
    return backend;
}
