// The descriptor by which the runtime loads module ins.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule ins___module;
PbModule* insModule();
}
