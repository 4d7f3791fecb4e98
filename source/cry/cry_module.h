// The descriptor by which the runtime loads module cry, and what the runtime calls.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule cry___module;
PbModule* cryModule();

int cry___ModuleStartup();
void cry___ModuleHalt();
void cry___ModuleShutdown();
void cry___ModuleShutdownWait();
}
