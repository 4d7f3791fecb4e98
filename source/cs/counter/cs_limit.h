// A field for a limit that may be absent. It needs a flag, because any number, -1 too, may be a limit. An absent limit
// reads as 0.
#pragma once
#include "pb/base/store/pb_store.h"

namespace cs {
struct Limit {
    bool isSet = false;
    int64_t value = 0;

    Limit() = default;

    Limit(int64_t value) : isSet(true), value(value) {}

    operator int64_t() const { return value; }

    bool allowsAsMinimum(int64_t figure) const { return !isSet || figure >= value; }

    bool allowsAsMaximum(int64_t figure) const { return !isSet || figure <= value; }
};
}  // namespace cs

namespace pb {  // for PB_OPTIONAL, put and take

template <> struct Abi<cs::Limit> : Abi<int64_t> {};

template <> struct Plain<cs::Limit> : Plain<int64_t> {};

inline bool isPresent(const cs::Limit& limit) { return limit.isSet; }

inline void remove(cs::Limit& limit) { limit = {}; }

inline void put(Ref<PbStore>* store, const char* key, const cs::Limit& limit) {
    if (limit.isSet) put(store, key, limit.value);
}
}  // namespace pb
