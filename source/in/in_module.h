// The descriptor by which the runtime loads module in, and the callbacks that only the runtime calls.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule in___module;
PbModule* inModule();

int in___ModuleStartup();
void in___ModuleShutdown();
void in___ModuleShutdownWait();  // after the module's last object was freed

// The platform's hooks for quality of service. Linux needs none: each socket is marked by itself.
int in___ImpQosStartup();
void in___ImpQosShutdown();
}
