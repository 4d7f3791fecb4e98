// The descriptor by which the runtime loads module trio.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* trioModule();
}
