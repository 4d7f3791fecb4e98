// A map from numbers to objects that holds whole ranges of them, inclusive, in order and disjoint. With auto-collapse a
// range always takes in the one after it when they touch and have equal values.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbRangeMap, pbRangeMap, pb, PB_RANGE_MAP);
New<PbRangeMap> pbRangeMapCreate();
New<PbRangeMap> pbRangeMapCreateAutoCollapsing();
New<PbRangeMap> pbRangeMapCreateFrom(PbRangeMap* src);
int pbRangeMapAutoCollapse(PbRangeMap* map);
void pbRangeMapSetAutoCollapse(PbRangeMap** map, int autoCollapse);

int64_t pbRangeMapLength(PbRangeMap* map);
int64_t pbRangeMapStartingKeyAt(PbRangeMap* map, int64_t idx);
int64_t pbRangeMapEndingKeyAt(PbRangeMap* map, int64_t idx);
New<PbObj> pbRangeMapObjAt(PbRangeMap* map, int64_t idx);
New<PbObj> pb___RangeMapObjAt(PbRangeMap* map, int64_t idx, int64_t* startingKey, int64_t* endingKey);

New<PbObj> pbRangeMapIntKey(PbRangeMap* map, int64_t key);  // null when absent
int pbRangeMapHasIntKey(PbRangeMap* map, int64_t key);
int64_t pb___RangeMapFindKey(PbRangeMap* map, int64_t key);  // the index of its range, or -1
void pbRangeMapSetIntKey(PbRangeMap** map, int64_t key, PbObj* value);
void pbRangeMapSetRangeKey(PbRangeMap** map, int64_t startingKey, int64_t endingKey, PbObj* value);
void pbRangeMapDelIntKey(PbRangeMap** map, int64_t key);
void pbRangeMapDelRangeKey(PbRangeMap** map, int64_t startingKey, int64_t endingKey);
void pbRangeMapCollapse(PbRangeMap** map);  // merges equal neighbours once
void pbRangeMapClear(PbRangeMap** map);     // and switches auto-collapse off
}
