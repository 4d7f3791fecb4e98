// The forms that names may have.
#pragma once
#include "pb/runtime/pb_object.h"

extern "C" {
int pbNameUpperCaseOk(PbString* pbs, int allowPrivate);
}
