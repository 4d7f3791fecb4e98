// The descriptor by which the runtime loads module mime.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* mimeModule();
}
