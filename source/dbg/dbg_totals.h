// What the three kinds of object statistics share, for the module's own files.
#pragma once
#include "pb/pb.h"

namespace dbg {
// How many objects there are, the bytes of their records, and the bytes that they have allocated besides.
struct Totals {
    int64_t objects = 0;
    int64_t objectSize = 0;
    int64_t allocationSize = 0;

    void add(const Totals& other) {
        objects = pbIntAddSaturating(objects, other.objects);
        objectSize = pbIntAddSaturating(objectSize, other.objectSize);
        allocationSize = pbIntAddSaturating(allocationSize, other.allocationSize);
    }

    void putInto(Ref<PbStore>* store) const {
        pb::put(store, "objects", objects);
        pb::put(store, "objectSize", objectSize);
        pb::put(store, "allocationSize", allocationSize);
    }

    void takeFrom(PbStore* store) {
        auto isValid = [](int64_t figure) { return figure >= 0; };
        pb::take(store, "objects", objects, isValid);
        pb::take(store, "objectSize", objectSize, isValid);
        pb::take(store, "allocationSize", allocationSize, isValid);
    }
};

// The records that can be restored from an array, in the order of their names. Of two with one name the first is kept.
template <class Record>
New<PbVector> restoreRecords(PbStore* store, const char* key, New<Record> (*tryRestore)(PbStore*),
                             New<PbString> (*nameOf)(Record*)) {
    Ref<PbDict> byName = pbDictCreate();
    for (Record* record : pb::restoreEach(store, key, tryRestore)) {
        Ref<PbString> name = nameOf(record);
        if (pbDictHasStringKey(byName, name)) continue;
        pbDictSetStringKey(&byName, name, reinterpret_cast<PbObj*>(record));
    }
    return pbDictValuesVector(byName);
}
}  // namespace dbg
