/*
 * Keeps objects sorted by priority in two dictionaries that hold the same pairs from both sides.
 * One has entries of priority and value as its keys, and gives the order and the access by index.
 * The other leads from a value to its entry, so that a lookup by value need not know the priority.
 * Both must change together, or a value would lead to an entry that is gone.
 */
#include "pb/base/value/pb_priority_map.h"
#include "pb/base/value/pb_dict.h"

// A value and its priority. An entry is the key of a dictionary, so it must never change.
extern "C" PbSort pb___sort_PB___PRIORITY_MAP_ENTRY;

struct PbPriorityMapEntry : pb::Object<PbPriorityMapEntry, pb___sort_PB___PRIORITY_MAP_ENTRY> {
    // The default comparison takes the fields as declared, so priority must stay before value: the
    // value decides only between equal priorities.
    int64_t priority;
    Ref<PbObj> value;

    PbPriorityMapEntry(int64_t priority, PbObj* value) : priority(priority), value(value) {}

    auto operator<=>(const PbPriorityMapEntry&) const = default;
};

constinit PbSort pb___sort_PB___PRIORITY_MAP_ENTRY = {{PB___OBJ_TYPE_SORT},
                                                      &pb___module,
                                                      "PB___PRIORITY_MAP_ENTRY",
                                                      pb::freeFunc<PbPriorityMapEntry>,
                                                      pb::compareFunc<PbPriorityMapEntry>(),
                                                      nullptr};

struct PbPriorityMap : pb::Object<PbPriorityMap, pb___sort_PB_PRIORITY_MAP> {
    Ref<PbDict> entries = pbDictCreate();  // from entries to their values, so in the order of the priorities
    Ref<PbDict> index = pbDictCreate();    // from values to entries

    // The index holds nothing that the entries do not, so comparing the entries is enough.
    std::strong_ordering operator<=>(const PbPriorityMap& that) const { return entries <=> that.entries; }

    Ref<PbPriorityMapEntry> entryOf(PbObj* value) const {
        Ref<PbObj> entry = pbDictObjKey(index, value);
        return static_cast<PbPriorityMapEntry*>(static_cast<PbObj*>(entry));
    }
};

PB_DEFINE_TYPE(PbPriorityMap, pbPriorityMap, pb, PB_PRIORITY_MAP);

New<PbPriorityMap> pbPriorityMapCreate() { return pb::make<PbPriorityMap>(); }

New<PbPriorityMap> pbPriorityMapCreateFrom(PbPriorityMap* map) {
    PB_CHECK( map );
    return pb::make<PbPriorityMap>(*map);
}

int64_t pbPriorityMapLength(PbPriorityMap* map) {
    PB_CHECK( map );
    return pbDictLength(map->entries);
}

int64_t pbPriorityMapPriorityAt(PbPriorityMap* map, int64_t idx) {
    PB_CHECK( map );
    Ref<PbObj> entry = pbDictKeyAt(map->entries, idx);
    return static_cast<PbPriorityMapEntry*>(static_cast<PbObj*>(entry))->priority;
}

New<PbObj> pbPriorityMapValueAt(PbPriorityMap* map, int64_t idx) {
    PB_CHECK( map );
    return pbDictValueAt(map->entries, idx);
}

New<PbVector> pbPriorityMapValuesVector(PbPriorityMap* map) {
    PB_CHECK( map );
    return pbDictValuesVector(map->entries);
}

int64_t pbPriorityMapIndexOf(PbPriorityMap* map, PbObj* value) {
    PB_CHECK( map );
    PB_CHECK( value );
    Ref<PbPriorityMapEntry> entry = map->entryOf(value);
    return entry ? pbDictIndexOfObjKey(map->entries, entry) : -1;
}

int pbPriorityMapHas(PbPriorityMap* map, PbObj* value) {
    PB_CHECK( map );
    PB_CHECK( value );
    return pbDictHasObjKey(map->index, value);
}

static New<PbObj> lookAt(PbPriorityMap* map, int64_t idx, int64_t* priority) {
    // Tested here because the functions by index end the process on a bad one. Callers rely on it:
    // in an empty map, Highest asks for index 0 - 1 = -1 and gets null.
    bool isThere = idx >= 0 && idx < pbPriorityMapLength(map);
    if (priority) *priority = isThere ? pbPriorityMapPriorityAt(map, idx) : 0;
    return isThere ? pbPriorityMapValueAt(map, idx) : nullptr;
}

New<PbObj> pbPriorityMapLowest(PbPriorityMap* map, int64_t* priority) { return lookAt(map, 0, priority); }

New<PbObj> pbPriorityMapHighest(PbPriorityMap* map, int64_t* priority) {
    return lookAt(map, pbPriorityMapLength(map) - 1, priority);
}

New<PbObj> pbPriorityMapHigher(PbPriorityMap* map, PbObj* value, int64_t* priority) {
    int64_t idx = pbPriorityMapIndexOf(map, value);
    // An absent value has index -1, and adding 1 would yield the lowest object, so -1 is passed on
    // as it is.
    return lookAt(map, idx < 0 ? idx : idx + 1, priority);
}

New<PbObj> pbPriorityMapLower(PbPriorityMap* map, PbObj* value, int64_t* priority) {
    return lookAt(map, pbPriorityMapIndexOf(map, value) - 1, priority);
}

void pbPriorityMapSet(Ref<PbPriorityMap>* map, int64_t priority, PbObj* value) {
    PB_CHECK( value );
    Ref<PbObj> held = value;  // if value is *map itself, this makes the change go to a copy
    PbPriorityMap& self = PB_EDIT( map );
    Ref<PbPriorityMapEntry> old = self.entryOf(value);
    if (old && old->priority == priority) return;
    // An entry never changes, so a new priority needs a new entry. Without this deletion, an
    // object going from 5 to 9 would be listed under both.
    if (old) pbDictDelObjKey(&self.entries, old);
    Ref<PbPriorityMapEntry> entry = pb::make<PbPriorityMapEntry>(priority, value);
    pbDictSetObjKey(&self.entries, entry, value);
    pbDictSetObjKey(&self.index, value, entry);
}

void pbPriorityMapDel(Ref<PbPriorityMap>* map, PbObj* value) {
    PB_CHECK( map );
    int64_t idx = pbPriorityMapIndexOf(*map, value);
    // If the value is absent, the map is not edited, and so not copied either.
    if (idx >= 0) pbPriorityMapDelAt(map, idx);
}

void pbPriorityMapDelAt(Ref<PbPriorityMap>* map, int64_t idx) {
    PbPriorityMap& self = PB_EDIT( map );
    // Held before the entry goes, because the value is the key for the deletion from the index.
    Ref<PbObj> value = pbDictValueAt(self.entries, idx);
    pbDictDelAt(&self.entries, idx);
    pbDictDelObjKey(&self.index, value);
}

void pbPriorityMapClear(Ref<PbPriorityMap>* map) {
    PB_CHECK( map );
    PB_CHECK( *map );
    *map = pbPriorityMapCreate();
}
