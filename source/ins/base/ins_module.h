// The descriptor by which the runtime loads module ins, and its callbacks, which only the runtime calls.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule ins___module;
PbModule* insModule();

int ins___ModuleStartup();
void ins___ModuleShutdown();
void ins___ModuleShutdownWait();  // when no object of the module is left
}
