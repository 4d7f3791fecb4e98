// Lets a module take part in the configuration with options, information and a status of its own, as long as the
// backend is held. A callback that is null answers null, or does nothing.
#pragma once
#include "pb/object/pb_module.h"

struct CsStatus;
struct PbStore;

extern "C" {
// Each gets the user data first. Booleans are 0 or 1.
using CsModuleBackendConfigFunc = New<PbStore> (*)(PbObj* userData, int includeDefaults, int includePrivate);
using CsModuleBackendSetConfigFunc = void (*)(PbObj* userData, PbStore* config);
using CsModuleBackendInfoFunc = New<PbStore> (*)(PbObj* userData);
using CsModuleBackendStatusFunc = New<CsStatus> (*)(PbObj* userData);

PB_TYPE(CsModuleBackend, csModuleBackend, cs, CS_MODULE_BACKEND);
New<CsModuleBackend> csModuleBackendCreate(PbModule* module, CsModuleBackendConfigFunc config,
                                           CsModuleBackendSetConfigFunc setConfig, CsModuleBackendInfoFunc info,
                                           CsModuleBackendStatusFunc status, PbObj* userData);
}
