// The descriptor by which the runtime loads module inws.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule inws___module;
PbModule* inwsModule();
}
