// Bytes and bits.
#pragma once
#include "pb/runtime/pb_object.h"

extern "C" {
PB_TYPE(PbBuffer, pbBuffer, pb, PB_BUFFER);
}
