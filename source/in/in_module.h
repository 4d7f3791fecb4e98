// The descriptor by which the runtime loads module in.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule in___module;
PbModule* inModule();
}
