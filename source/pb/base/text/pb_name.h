// The forms that names may have: UPPER_CASE for values and sorts, camelCase for what has a function's name. A private
// name has one "___" in place of a separator.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
int pbNameOk(PbString* pbs, int allowPrivate);
int pbNameUpperCaseOk(PbString* pbs, int allowPrivate);
int pbNameCamelCaseOk(PbString* pbs, int allowPrivate);
int pbNamePrivate(PbString* pbs);  // whether the name is valid only as a private one
}
