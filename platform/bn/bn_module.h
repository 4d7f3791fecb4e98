// The descriptor by which the runtime loads module bn.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* bnModule();
}
