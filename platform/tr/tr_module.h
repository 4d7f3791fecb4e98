// The descriptor by which the runtime loads module tr.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* trModule();
}
