// The descriptor by which the runtime loads module siptp.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule siptp___module;
PbModule* siptpModule();

int siptp___ModuleStartup();
void siptp___ModuleShutdownWait();
}
