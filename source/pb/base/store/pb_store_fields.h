// For a record that lists its stored fields once, in a member function that its Store and Restore functions go through:
//     void eachField(auto with) {
//         with("name", name);
//         with("limit", limit, [](int64_t value) { return value > 0; });
//         with("mode", mode, inModeToString, inModeFromString);
//     }
// Each line stands for two: pb::put(..., limit) and pb::take(..., limit, test), or pb::put(..., mode, inModeToString)
// and pb::restore(..., mode, inModeFromString). See pb_store.h.
#pragma once
#include "pb/base/store/pb_store.h"

namespace pb {
struct FieldWriter {
    Ref<PbStore>* store;
    int includeDefaults;

    void operator()(const char* key, auto& field, auto...) const { write(key, field); }

    void operator()(const char* key, auto& field, auto make, auto) const { write(key, field, make); }

    void write(const char* key, auto& field, auto... make) const {
        if constexpr (requires { field.isDefault; }) put(store, key, field, includeDefaults, make...);
        else put(store, key, field, make...);
    }
};

struct FieldReader {
    PbStore* store;

    void operator()(const char* key, auto& field, auto... valid) const { take(store, key, field, valid...); }

    void operator()(const char* key, auto& field, auto, auto make) const { restore(store, key, field, make); }
};

template <class Record> New<PbStore> storeFields(Record* record, int includeDefaults = PB_TRUE) {
    Ref<PbStore> store = pbStoreCreate();
    record->eachField(FieldWriter{&store, includeDefaults});
    return store;
}

// Reads into a new record, or into the one given.
template <class Record> New<Record> restoreFields(PbStore* store, Ref<Record> record = make<Record>()) {
    PB_CHECK( store );
    record->eachField(FieldReader{store});
    return record;
}
}  // namespace pb
