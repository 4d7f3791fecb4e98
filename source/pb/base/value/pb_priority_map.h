// A set of objects, each with a priority, in the order of the priorities, such as a list of what expires when. Of equal
// priorities the lower object comes first.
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

// These return null and priority 0 when there is none. The priority may be null.
New<PbObj> pbPriorityMapLowest(PbPriorityMap* map, int64_t* priority);
New<PbObj> pbPriorityMapHighest(PbPriorityMap* map, int64_t* priority);
New<PbObj> pbPriorityMapHigher(PbPriorityMap* map, PbObj* value, int64_t* priority);  // the next one
New<PbObj> pbPriorityMapLower(PbPriorityMap* map, PbObj* value, int64_t* priority);   // the one before

void pbPriorityMapSet(PbPriorityMap** map, int64_t priority, PbObj* value);  // enters or moves it
void pbPriorityMapDel(PbPriorityMap** map, PbObj* value);
void pbPriorityMapDelAt(PbPriorityMap** map, int64_t idx);
void pbPriorityMapClear(PbPriorityMap** map);
}
