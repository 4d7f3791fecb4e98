// A map from integers to objects that stores a whole range of keys as one entry. A range includes both its starting and
// its ending key. Ranges never overlap, and are indexed in ascending order. As with every value (see pb_object.h), any
// thread may read it, and a function that changes it first replaces the caller's reference by a copy if others hold it
// too.
//
// A null map or value, an index that no range has, and an ending key below the starting key end the process.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbRangeMap, pbRangeMap, pb, PB_RANGE_MAP);
New<PbRangeMap> pbRangeMapCreate();
New<PbRangeMap> pbRangeMapCreateAutoCollapsing();
New<PbRangeMap> pbRangeMapCreateFrom(PbRangeMap* src);

// With auto-collapse, ranges that touch and have equal values are always merged. Switching it on merges them at once.
int pbRangeMapAutoCollapse(PbRangeMap* map);
void pbRangeMapSetAutoCollapse(Ref<PbRangeMap>* map, int autoCollapse);

// Access by index. The length is the number of ranges. startingKey and endingKey may be null.
int64_t pbRangeMapLength(PbRangeMap* map);
int64_t pbRangeMapStartingKeyAt(PbRangeMap* map, int64_t idx);
int64_t pbRangeMapEndingKeyAt(PbRangeMap* map, int64_t idx);
New<PbObj> pbRangeMapObjAt(PbRangeMap* map, int64_t idx);
New<PbObj> pb___RangeMapObjAt(PbRangeMap* map, int64_t idx, int64_t* startingKey, int64_t* endingKey);

New<PbObj> pbRangeMapIntKey(PbRangeMap* map, int64_t key);  // null when absent
int pbRangeMapHasIntKey(PbRangeMap* map, int64_t key);
int64_t pb___RangeMapFindKey(PbRangeMap* map, int64_t key);  // the index of its range, or -1

// Setting and deleting affect only the given keys: a range that has some of them is shortened or split.
void pbRangeMapSetIntKey(Ref<PbRangeMap>* map, int64_t key, PbObj* value);
void pbRangeMapSetRangeKey(Ref<PbRangeMap>* map, int64_t startingKey, int64_t endingKey, PbObj* value);
void pbRangeMapDelIntKey(Ref<PbRangeMap>* map, int64_t key);
void pbRangeMapDelRangeKey(Ref<PbRangeMap>* map, int64_t startingKey, int64_t endingKey);

// Merges ranges that touch and have equal values, once.
void pbRangeMapCollapse(Ref<PbRangeMap>* map);

// Removes all ranges, and also switches auto-collapse off.
void pbRangeMapClear(Ref<PbRangeMap>* map);
}
