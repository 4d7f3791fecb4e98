// The descriptor by which the runtime loads module sipsn.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule sipsn___module;
PbModule* sipsnModule();
}
