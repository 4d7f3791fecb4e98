// A list of entries of a stored configuration, in the order of their names. It never changes, so any thread may read
// it. To change an entry, hand it to csUpdateSetObject.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdateObject;
struct PbDict;

extern "C" {
PB_TYPE(CsUpdateObjects, csUpdateObjects, cs, CS_UPDATE_OBJECTS);

// The dictionary leads from names to CsUpdateObject.
New<CsUpdateObjects> cs___UpdateObjectsCreate(PbDict* dict);

int64_t csUpdateObjectsLength(CsUpdateObjects* uos);
New<PbString> csUpdateObjectsNameAt(CsUpdateObjects* uos, int64_t idx);
New<CsUpdateObject> csUpdateObjectsObjectAt(CsUpdateObjects* uos, int64_t idx);
}
