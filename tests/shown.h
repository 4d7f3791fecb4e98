// A store as tests compare it.
#pragma once
#include <string>
#include "pb/base/value/pb_buffer.h"
#include "pb/file/pb_store_encoding.h"

inline std::string shown(PbStore* store) {
    return std::string(pb::bytes(Ref(pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_STANDARD))));
}
