// A map from objects to objects.
#pragma once
#include "pb/runtime/pb_object.h"

extern "C" {
PB_TYPE(PbDict, pbDict, pb, PB_DICT);
}
