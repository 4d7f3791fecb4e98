// A set of objects in which each has a priority, such as the time at which it expires. The objects are indexed by
// ascending priority, and those of equal priority by pbObjCompare. Objects that are equal count as one. As with every
// value (see pb_object.h), any thread may read it, and a function that changes it first replaces the caller's reference
// by a copy if others hold it too.
//
// A null map or value, and an index that no object has, end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbPriorityMap, pbPriorityMap, pb, PB_PRIORITY_MAP);
New<PbPriorityMap> pbPriorityMapCreate();
New<PbPriorityMap> pbPriorityMapCreateFrom(PbPriorityMap* map);

int64_t pbPriorityMapLength(PbPriorityMap* map);
int64_t pbPriorityMapPriorityAt(PbPriorityMap* map, int64_t idx);
New<PbObj> pbPriorityMapValueAt(PbPriorityMap* map, int64_t idx);
New<PbVector> pbPriorityMapValuesVector(PbPriorityMap* map);
int pbPriorityMapHas(PbPriorityMap* map, PbObj* value);
int64_t pbPriorityMapIndexOf(PbPriorityMap* map, PbObj* value);  // -1 when absent

// These return an object and store its priority, unless that pointer is null. Higher and Lower return the objects after
// and before value. If there is no such object, or value is not in the map, the result is null and the priority 0.
New<PbObj> pbPriorityMapLowest(PbPriorityMap* map, int64_t* priority);
New<PbObj> pbPriorityMapHighest(PbPriorityMap* map, int64_t* priority);
New<PbObj> pbPriorityMapHigher(PbPriorityMap* map, PbObj* value, int64_t* priority);
New<PbObj> pbPriorityMapLower(PbPriorityMap* map, PbObj* value, int64_t* priority);

// Set adds the object, or changes its priority if it is there. Del does nothing if it is absent.
void pbPriorityMapSet(Ref<PbPriorityMap>* map, int64_t priority, PbObj* value);
void pbPriorityMapDel(Ref<PbPriorityMap>* map, PbObj* value);
void pbPriorityMapDelAt(Ref<PbPriorityMap>* map, int64_t idx);
void pbPriorityMapClear(Ref<PbPriorityMap>* map);
}
