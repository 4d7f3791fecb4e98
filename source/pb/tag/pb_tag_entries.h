// Private to this folder: storing and restoring the entries that a definition set or a rewrite keeps in a dictionary.
#pragma once
#include <vector>
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"

namespace pb {
// An array with the store of each value of the dictionary.
template <class Entry> New<PbStore> storeEntries(PbDict* entries, New<PbStore> (*storeEntry)(Entry*)) {
    Ref<PbStore> array = pbStoreCreateArray();
    for (Entry* entry : elements<Entry>(pbDictValuesVector(entries)))
        pbStoreAppendStore(&array, Ref(storeEntry(entry)));
    return array;
}

// The entries that can be restored from the array with this key. There are none if the array is absent.
template <class Entry>
std::vector<Ref<Entry>> restoreEntries(PbStore* store, const char* key, New<Entry> (*tryRestore)(PbStore*)) {
    std::vector<Ref<Entry>> entries;
    for (const auto& member : members(orEmpty(pbStoreStoreCstr(store, key, -1)))) {
        if (!member.store) continue;
        Ref<Entry> entry = tryRestore(member.store);
        if (entry) entries.push_back(entry);
    }
    return entries;
}
}  // namespace pb
