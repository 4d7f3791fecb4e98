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

// The records of a vector as an array.
template <class Record> New<PbStore> storeRecords(PbVector* records, New<PbStore> (*store)(Record*)) {
    Ref<PbStore> array = pbStoreCreateArray();
    for (Record* record : pb::elements<Record>(records)) pbStoreAppendStore(&array, Ref(store(record)));
    return array;
}

// The records of an array that can be restored, in the order of their names. Of two with one name the first is kept.
template <class Record>
New<PbVector> restoreRecords(New<PbStore> optionalArray, New<Record> (*tryRestore)(PbStore*),
                             New<PbString> (*nameOf)(Record*)) {
    Ref<PbDict> byName = pbDictCreate();
    for (const auto& member : pb::members(pb::orEmpty(optionalArray))) {
        Ref<Record> record = member.store ? tryRestore(member.store) : nullptr;
        if (!record) continue;
        Ref<PbString> name = nameOf(record);
        if (pbDictHasStringKey(byName, name)) continue;
        pbDictSetStringKey(&byName, name, reinterpret_cast<PbObj*>(static_cast<Record*>(record)));
    }
    return pbDictValuesVector(byName);
}
}  // namespace dbg
