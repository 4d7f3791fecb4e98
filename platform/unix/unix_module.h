// The descriptor by which the runtime loads module unix.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* unixModule();
}
