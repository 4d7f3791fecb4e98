// Turns stores into JSON values and back.
#pragma once
#include "pb/json/pb_json_value.h"

struct PbStore;

extern "C" {
New<PbJsonValue> pbJsonConvertFromStore(PbStore* store);
New<PbStore> pbJsonConvertToStore(PbJsonValue* value);  // without members whose names are no addresses
}
