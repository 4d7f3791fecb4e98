// The bytes that the Update functions of digests, MACs, signers and verifiers are asked to take. A range that does not
// lie in its buffer ends the process.
#pragma once
#include <array>
#include <span>
#include "pb/base/value/pb_buffer.h"
#include "pb/sys/pb_int.h"

namespace cry {
using Bytes = std::span<const uint8_t>;

inline Bytes bytesAt(const uint8_t* data, int64_t byteCount) {
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( data || !byteCount );
    return {data, size_t(byteCount)};
}

inline Bytes whole(PbBuffer* data) {
    PB_CHECK( data );
    return {pbBufferBacking(data), size_t(pbBufferLength(data))};
}

// Signers and verifiers allow a null buffer with a count of 0.
inline Ref<PbBuffer> emptyIfUnused(PbBuffer* data, int64_t byteCount) {
    if (!data && byteCount == 0) return pbBufferCreate();
    return data;
}

inline Bytes leading(PbBuffer* data, int64_t byteCount) {
    PB_CHECK( data );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( pbBufferLength( data ) >= byteCount );
    return whole(data).first(size_t(byteCount));
}

inline Bytes trailing(PbBuffer* data, int64_t byteCount) {
    size_t length = leading(data, byteCount).size();
    return whole(data).last(length);
}

inline Bytes inner(PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    PB_CHECK( data );
    PB_CHECK( byteOffset >= 0 );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( PB_INT_ADD_OK( byteOffset, byteCount ) );
    PB_CHECK( pbBufferLength( data ) >= byteOffset + byteCount );
    return whole(data).subspan(size_t(byteOffset), size_t(byteCount));
}

// What stands before the range, and what follows it.
inline std::array<Bytes, 2> outer(PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    Bytes range = inner(data, byteOffset, byteCount);
    Bytes all = whole(data);
    return {Bytes(all.begin(), range.begin()), Bytes(range.end(), all.end())};
}
}  // namespace cry
