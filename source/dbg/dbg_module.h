// The descriptor by which the runtime loads module dbg.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
extern PbModule dbg___module;
PbModule* dbgModule();
}
