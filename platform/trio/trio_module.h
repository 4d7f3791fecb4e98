#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* trioModule();
}
