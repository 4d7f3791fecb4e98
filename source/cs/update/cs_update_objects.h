// Objects of a stored configuration, in the order of their names.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdateObject;
struct PbDict;

extern "C" {
PB_TYPE(CsUpdateObjects, csUpdateObjects, cs, CS_UPDATE_OBJECTS);
New<CsUpdateObjects> cs___UpdateObjectsCreate(PbDict* dict);
int64_t csUpdateObjectsLength(CsUpdateObjects* uos);
New<PbString> csUpdateObjectsNameAt(CsUpdateObjects* uos, int64_t idx);
New<CsUpdateObject> csUpdateObjectsObjectAt(CsUpdateObjects* uos, int64_t idx);
}
