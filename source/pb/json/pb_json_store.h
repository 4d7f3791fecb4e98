// Converts stores into JSON values and back, with their locations. Any thread may call. The result is never null, and a
// null argument ends the process.
#pragma once
#include "pb/json/pb_json_value.h"

struct PbStore;

extern "C" {
// A store with the hint ARRAY becomes an array, any other an object. A value becomes null, a truth value or a number if
// it has that hint and its text fits it, and otherwise a string.
New<PbJsonValue> pbJsonConvertFromStore(PbStore* store);

// The value must be an object or an array; any other ends the process. Members whose names are not valid store
// addresses are left out. A real keeps six digits after the point. A number that is neither integer nor real (see
// pbJsonValueIsInt) becomes a plain text.
New<PbStore> pbJsonConvertToStore(PbJsonValue* value);
}
