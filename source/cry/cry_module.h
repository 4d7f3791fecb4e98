// The descriptor by which the runtime loads module cry.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule cry___module;
PbModule* cryModule();
}
