// The descriptor by which the runtime loads module in, and the module's callbacks.
#pragma once
#include "pb/object/pb_module.h"

struct PbStore;

extern "C" {
extern PbModule in___module;
PbModule* inModule();

int in___ModuleStartup();
void in___ModuleShutdown();
void in___ModuleShutdownWait();  // after the module's last object was freed

// What module cs saves beside the configuration: "interfaces", an array of each one's "identifier" and "state".
New<PbStore> in___CsModuleInfoFunc(PbObj* userData);

// The platform's hooks for quality of service. Linux needs none: each socket is marked by itself.
int in___ImpQosStartup();
void in___ImpQosShutdown();
}
