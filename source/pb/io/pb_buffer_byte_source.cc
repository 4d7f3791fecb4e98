#include "pb/io/pb_buffer_byte_source.h"
#include "pb/sys/pb_int.h"

struct PbBufferByteSource : pb::Object<PbBufferByteSource, pb___sort_PB_BUFFER_BYTE_SOURCE> {
    Ref<PbBuffer> buffer;
    int64_t offset = 0;

    explicit PbBufferByteSource(PbBuffer* buffer) : buffer(buffer) {}
};

PB_DEFINE_TYPE(PbBufferByteSource, pbBufferByteSource, pb, PB_BUFFER_BYTE_SOURCE);

static int skip(PbObj* closure, int64_t maxByteCount, int64_t* bytesSkipped) {
    PbBufferByteSource* bbs = pbBufferByteSourceFrom(closure);
    *bytesSkipped = pbIntMin(maxByteCount, pbBufferLength(bbs->buffer) - bbs->offset);
    bbs->offset += *bytesSkipped;
    return true;
}

static int read(PbObj* closure, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesRead) {
    PbBufferByteSource* bbs = pbBufferByteSourceFrom(closure);
    int64_t offset = bbs->offset;
    skip(closure, maxByteCount, bytesRead);
    pbMemCopy(bytes, pbBufferBacking(bbs->buffer) + offset, *bytesRead);
    return true;
}

New<PbBufferByteSource> pbBufferByteSourceCreate(PbBuffer* src) {
    PB_CHECK( src );
    return pb::make<PbBufferByteSource>(src);
}

New<PbByteSource> pbBufferByteSourceByteSource(PbBufferByteSource* bbs) {
    PB_CHECK( bbs );
    return pb___ByteSourceCreate(read, skip, bbs);
}

New<PbBuffer> pbBufferByteSourceBuffer(PbBufferByteSource* bbs) {
    PB_CHECK( bbs );
    return bbs->buffer;
}
