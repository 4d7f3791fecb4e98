// The descriptor by which the runtime loads module sipbn.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule sipbn___module;
PbModule* sipbnModule();
}
