// For tokens and bundles, whose data may be larger than the memory.
#pragma once
#include "pb/base/value/pb_buffer.h"
#include "pb/io/pb_buffer_byte_source.h"
#include "pb/io/pb_byte_source.h"

namespace cry {
inline Ref<PbByteSource> sourceOf(PbBuffer* data) {
    PB_CHECK( data );
    return pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(data)));
}

// Hands each piece of a source to a function, which returns false to stop. True when all was read and taken.
template <class Take> bool readInPieces(PbByteSource* source, Take take) {
    constexpr int64_t pieceSize = 1024 * 1024;
    do {
        Ref<PbBuffer> piece = pbBufferCreate();
        pbByteSourceRead(source, &piece, pieceSize);
        if (!take(piece)) return false;
    } while (!pbByteSourceEnd(source));
    return !pbByteSourceError(source);
}
}  // namespace cry
