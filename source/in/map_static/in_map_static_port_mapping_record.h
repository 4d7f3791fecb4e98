// What the port mappings of TCP have in common with those of UDP. Only their own files include this.
#pragma once
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"

namespace in {
template <class T, PbSort& sortOfT, class Range> struct PortMappingRecord : pb::Object<T, sortOfT> {
    Ref<Range> portRange;
    int64_t offset = 0;

    explicit PortMappingRecord(Range* portRange) : portRange(portRange) {}

    New<PbString> toString() const {
        return pbStringCreateFromFormatCstr("%o, offset=%i", -1, static_cast<Range*>(portRange), offset);
    }

    New<PbStore> store(New<PbStore> (*storeRange)(Range*)) const {
        Ref<PbStore> result = pbStoreCreate();
        pb::put(&result, "portRange", portRange, storeRange);
        pb::put(&result, "offset", offset);
        return result;
    }

    static New<T> tryRestore(PbStore* store, New<Range> (*tryRestoreRange)(PbStore*)) {
        Ref<Range> portRange;
        pb::restore(store, "portRange", portRange, tryRestoreRange);
        if (!portRange) return nullptr;

        Ref<T> mapping = pb::make<T>(portRange);
        pb::take(store, "offset", mapping->offset, [](int64_t offset) { return offset >= -65535 && offset <= 65535; });
        return mapping;
    }
};
}  // namespace in
