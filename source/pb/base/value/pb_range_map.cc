/*
 * Stores ranges of integer keys with their values in a sorted vector, and finds a key by binary
 * search. A change first clears the keys it concerns, cutting ranges at the bounds, and a setting
 * then puts the new range into the place that clear returns. Merging is a separate step, taken
 * after a setting if autoCollapse is on, or on request. The methods of the struct expect valid
 * keys and a map that may be changed; the functions outside see to both.
 */
#include "pb/base/value/pb_range_map.h"
#include <algorithm>
#include <string>
#include <vector>
#include "pb/base/text/pb_string.h"

struct PbRangeMap : pb::Object<PbRangeMap, pb___sort_PB_RANGE_MAP> {
    struct Range {
        int64_t startingKey, endingKey;
        Ref<PbObj> value;
        auto operator<=>(const Range&) const = default;
    };

    bool autoCollapse = false;
    std::vector<Range> ranges;  // in order and disjoint

    // autoCollapse does not count: maps with the same ranges compare as equal whatever it is.
    std::strong_ordering operator<=>(const PbRangeMap& that) const { return ranges <=> that.ranges; }

    New<PbString> toString() const {
        Ref<PbString> pbs = pbStringCreateFromCstr("{", 1);
        for (const Range& range : ranges) {
            std::string keys = std::to_string(range.startingKey) + "," + std::to_string(range.endingKey);
            if (&range != &ranges[0]) pbStringAppendCstr(&pbs, ", ", -1);
            pbStringAppendCstr(&pbs, ("[" + keys + "]=").c_str(), -1);
            pbStringAppend(&pbs, Ref(pbObjToString(range.value)));
        }
        pbStringAppendChar(&pbs, '}');
        return pbs;
    }

    // The index of the first range that ends at the key or behind it.
    size_t firstFrom(int64_t key) const {
        // As the ranges are disjoint and in order, their ending keys ascend too, which the binary
        // search needs.
        auto isBefore = [](const Range& range, int64_t key) { return range.endingKey < key; };
        return size_t(std::lower_bound(ranges.begin(), ranges.end(), key, isBefore) - ranges.begin());
    }

    // Removes these keys, shortening or splitting ranges as needed. Returns the index at which a range of them belongs.
    size_t clear(int64_t startingKey, int64_t endingKey) {
        size_t first = firstFrom(startingKey);
        // A range that begins before startingKey is cut in two. Clearing 13 to 15 from [10,20]
        // gives [10,12] and [13,20] here, and the latter becomes [16,20] below. Neither
        // startingKey - 1 nor endingKey + 1 can overflow, because the range being cut has a key
        // beyond that bound.
        if (first < ranges.size() && ranges[first].startingKey < startingKey) {
            ranges.insert(ranges.begin() + ptrdiff_t(first), ranges[first]);
            ranges[first].endingKey = startingKey - 1;
            ++first;
            ranges[first].startingKey = startingKey;
        }
        // last becomes the first range that reaches beyond endingKey. Those from first up to it
        // lie wholly within the cleared keys and are erased.
        size_t last = first;
        while (last < ranges.size() && ranges[last].endingKey <= endingKey) ++last;
        if (last < ranges.size() && ranges[last].startingKey <= endingKey) ranges[last].startingKey = endingKey + 1;
        ranges.erase(ranges.begin() + ptrdiff_t(first), ranges.begin() + ptrdiff_t(last));
        return first;
    }

    // Merges the ranges from first up to last where they touch and have equal values.
    void collapse(size_t first, size_t last) {
        // kept is the last finished range. A merged range leaves its place free, later ones are
        // swapped forward, and the leftovers gather at the end to be erased. With equal values,
        // [1,2], [3,4], [6,7] become [1,4], [6,7].
        size_t kept = first;
        for (size_t next = first + 1; next < last; ++next) {
            Range& a = ranges[kept];
            Range& b = ranges[next];
            if (a.endingKey == b.startingKey - 1 && pbObjCompare(a.value, b.value) == 0) a.endingKey = b.endingKey;
            else std::swap(ranges[++kept], b);
        }
        if (kept + 1 < last) ranges.erase(ranges.begin() + ptrdiff_t(kept + 1), ranges.begin() + ptrdiff_t(last));
    }
};

PB_DEFINE_TYPE(PbRangeMap, pbRangeMap, pb, PB_RANGE_MAP);

New<PbRangeMap> pbRangeMapCreate() { return pb::make<PbRangeMap>(); }

New<PbRangeMap> pbRangeMapCreateAutoCollapsing() {
    Ref<PbRangeMap> map = pbRangeMapCreate();
    map->autoCollapse = true;
    return map;
}

New<PbRangeMap> pbRangeMapCreateFrom(PbRangeMap* src) {
    PB_CHECK( src );
    return pb::make<PbRangeMap>(*src);
}

int pbRangeMapAutoCollapse(PbRangeMap* map) {
    PB_CHECK( map );
    return map->autoCollapse;
}

void pbRangeMapSetAutoCollapse(Ref<PbRangeMap>* map, int autoCollapse) {
    PB_CHECK( map );
    if (pbRangeMapAutoCollapse(*map) == (autoCollapse != 0)) return;
    PB_EDIT( map ).autoCollapse = autoCollapse;
    // Switching it off splits nothing: what was merged stays merged.
    if (autoCollapse) pbRangeMapCollapse(map);
}

int64_t pbRangeMapLength(PbRangeMap* map) {
    PB_CHECK( map );
    return int64_t(map->ranges.size());
}

// The reference holds only until the ranges next change.
static const PbRangeMap::Range& rangeAt(PbRangeMap* map, int64_t idx) {
    PB_CHECK( map );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < pbRangeMapLength( map ) );
    return map->ranges[size_t(idx)];
}

int64_t pbRangeMapStartingKeyAt(PbRangeMap* map, int64_t idx) { return rangeAt(map, idx).startingKey; }

int64_t pbRangeMapEndingKeyAt(PbRangeMap* map, int64_t idx) { return rangeAt(map, idx).endingKey; }

New<PbObj> pbRangeMapObjAt(PbRangeMap* map, int64_t idx) { return rangeAt(map, idx).value; }

New<PbObj> pb___RangeMapObjAt(PbRangeMap* map, int64_t idx, int64_t* startingKey, int64_t* endingKey) {
    const PbRangeMap::Range& range = rangeAt(map, idx);
    if (startingKey) *startingKey = range.startingKey;
    if (endingKey) *endingKey = range.endingKey;
    return range.value;
}

int64_t pb___RangeMapFindKey(PbRangeMap* map, int64_t key) {
    PB_CHECK( map );
    size_t idx = map->firstFrom(key);
    // The range found ends at the key or later, so only its start is left to check. With [1,3] and
    // [7,9], key 5 finds the second, which starts too late, and the result is -1.
    return idx < map->ranges.size() && map->ranges[idx].startingKey <= key ? int64_t(idx) : -1;
}

New<PbObj> pbRangeMapIntKey(PbRangeMap* map, int64_t key) {
    int64_t idx = pb___RangeMapFindKey(map, key);
    return idx < 0 ? nullptr : pbRangeMapObjAt(map, idx);
}

int pbRangeMapHasIntKey(PbRangeMap* map, int64_t key) { return pb___RangeMapFindKey(map, key) >= 0; }

void pbRangeMapSetRangeKey(Ref<PbRangeMap>* map, int64_t startingKey, int64_t endingKey, PbObj* value) {
    PB_CHECK( endingKey >= startingKey );
    PB_CHECK( value );
    // The range is made before the edit: if value is *map itself, the change must go to a copy.
    PbRangeMap::Range range = {startingKey, endingKey, value};
    PbRangeMap& self = PB_EDIT( map );
    size_t idx = self.clear(startingKey, endingKey);
    self.ranges.insert(self.ranges.begin() + ptrdiff_t(idx), std::move(range));
    if (!self.autoCollapse) return;

    // Only the new range and its two neighbours can have become mergeable.
    size_t first = idx > 0 ? idx - 1 : 0;
    // With the new range at 4, these are 3, 4 and 5; at 0, there is none before it.
    self.collapse(first, std::min(idx + 2, self.ranges.size()));
}

void pbRangeMapSetIntKey(Ref<PbRangeMap>* map, int64_t key, PbObj* value) {
    pbRangeMapSetRangeKey(map, key, key, value);
}

void pbRangeMapDelRangeKey(Ref<PbRangeMap>* map, int64_t startingKey, int64_t endingKey) {
    PB_CHECK( map );
    PB_CHECK( *map );
    PB_CHECK( endingKey >= startingKey );
    size_t first = (*map)->firstFrom(startingKey);
    // The range found ends at startingKey or later, so it has keys to remove only if it starts no
    // later than endingKey. Otherwise the map is not edited, and so not copied.
    if (first < (*map)->ranges.size() && (*map)->ranges[first].startingKey <= endingKey)
        PB_EDIT( map ).clear(startingKey, endingKey);
}

void pbRangeMapDelIntKey(Ref<PbRangeMap>* map, int64_t key) { pbRangeMapDelRangeKey(map, key, key); }

void pbRangeMapCollapse(Ref<PbRangeMap>* map) {
    PbRangeMap& self = PB_EDIT( map );
    self.collapse(0, self.ranges.size());
}

void pbRangeMapClear(Ref<PbRangeMap>* map) {
    PB_CHECK( map );
    PB_CHECK( *map );
    *map = pbRangeMapCreate();
}
