// For the Store and Restore functions of this module's types.
#pragma once
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"

namespace cry {
// The counterpart of pb::restore: sets a member to the text or store that is made of an object, unless that is absent.
//     cry::put(&store, "time", pol->time, pbTimeToString);
template <class T, class Made>
void put(Ref<PbStore>* store, const char* key, const Ref<T>& field, New<Made> (*make)(T*)) {
    if (field) pb::put(store, key, Ref(make(field)));
}

// An array with the store of each element.
template <class T> New<PbStore> storeEach(PbVector* elements, New<PbStore> (*storeOne)(T*)) {
    Ref<PbStore> array = pbStoreCreateArray();
    for (T* element : pb::elements<T>(elements)) pbStoreAppendStore(&array, Ref(storeOne(element)));
    return array;
}

// The way back. Members that are values, or don't restore, are skipped.
template <class T> Ref<PbVector> restoreEach(PbStore* store, New<T> (*tryRestoreOne)(PbStore*)) {
    PB_CHECK( store );
    Ref<PbVector> elements = pbVectorCreate();
    for (const auto& member : pb::members(store)) {
        Ref<PbObj> element = New(member.store ? reinterpret_cast<PbObj*>(tryRestoreOne(member.store).obj) : nullptr);
        if (element) pbVectorAppendObj(&elements, element);
    }
    return elements;
}
}  // namespace cry
