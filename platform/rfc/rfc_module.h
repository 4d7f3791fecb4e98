// The descriptor by which the runtime loads module rfc.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* rfcModule();
}
