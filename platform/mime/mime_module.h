#pragma once
#include "pb/runtime/pb_module.h"

extern "C" {
PbModule* mimeModule();
}
