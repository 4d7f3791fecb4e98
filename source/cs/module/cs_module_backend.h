// Lets a module take part in the configuration, with options, information and a status of its own.
//
// Any thread may create or release a backend. A callback runs on the thread of whoever asked for it. It may not call
// the functions of cs_config.h, whose lock may be held.
#pragma once
#include "pb/object/pb_module.h"

struct CsStatus;
struct PbStore;

extern "C" {
// Returns the module's settings. includeDefaults asks also for those that are still at their default, includePrivate
// also for secrets. Both are 0 or 1.
using CsModuleBackendConfigFunc = New<PbStore> (*)(PbObj* userData, int includeDefaults, int includePrivate);

// Takes new settings. It gets an empty store when a configuration is applied that does not list the module.
using CsModuleBackendSetConfigFunc = void (*)(PbObj* userData, PbStore* config);

// Returns facts that are stored with the configuration, as the module's "info", but never read back.
using CsModuleBackendInfoFunc = New<PbStore> (*)(PbObj* userData);

using CsModuleBackendStatusFunc = New<CsStatus> (*)(PbObj* userData);

PB_TYPE(CsModuleBackend, csModuleBackend, cs, CS_MODULE_BACKEND);

// Registers the module until the backend is freed. A second backend for the same module ends the process. Any callback
// may be null, which counts as one that does nothing and returns null. The backend holds userData, which may be null,
// and passes it to each callback.
New<CsModuleBackend> csModuleBackendCreate(PbModule* module, CsModuleBackendConfigFunc config,
                                           CsModuleBackendSetConfigFunc setConfig, CsModuleBackendInfoFunc info,
                                           CsModuleBackendStatusFunc status, PbObj* userData);
}
