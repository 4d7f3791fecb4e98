// The descriptor by which the runtime loads module ipc.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* ipcModule();
}
