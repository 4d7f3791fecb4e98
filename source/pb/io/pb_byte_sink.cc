#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_sink.h"
#include "pb/sys/pb_int.h"

struct PbByteSink : pb::Object<PbByteSink, pb___sort_PB_BYTE_SINK>, pb::Sink<PbByteSinkWriteFunc> {
    using Sink::Sink;
};

PB_DEFINE_TYPE(PbByteSink, pbByteSink, pb, PB_BYTE_SINK);

New<PbByteSink> pb___ByteSinkCreate(PbByteSinkWriteFunc writeFunc, PbByteSinkFlushFunc flushFunc, PbObj* closure) {
    PB_CHECK( writeFunc );
    PB_CHECK( flushFunc );
    return pb::make<PbByteSink>(writeFunc, flushFunc, closure);
}

int pbByteSinkError(PbByteSink* bs) {
    PB_CHECK( bs );
    return bs->error;
}

int pbByteSinkWriteBytes(PbByteSink* bs, const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( bs );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( byteCount == 0 || bytes );
    return byteCount > 0 ? bs->write(bytes, byteCount) : !bs->error;
}

int pbByteSinkFlush(PbByteSink* bs) {
    PB_CHECK( bs );
    return bs->flush();
}

int pbByteSinkWrite(PbByteSink* bs, PbBuffer* buf) { return pbByteSinkWriteInner(bs, buf, 0, pbBufferLength(buf)); }

int pbByteSinkWriteLeading(PbByteSink* bs, PbBuffer* buf, int64_t byteCount) {
    return pbByteSinkWriteInner(bs, buf, 0, byteCount);
}

int pbByteSinkWriteTrailing(PbByteSink* bs, PbBuffer* buf, int64_t byteCount) {
    PB_CHECK( PB_INT_SUB_OK( pbBufferLength( buf ), byteCount ) );
    return pbByteSinkWriteInner(bs, buf, pbBufferLength(buf) - byteCount, byteCount);
}

int pbByteSinkWriteInner(PbByteSink* bs, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    PB_CHECK( byteOffset >= 0 );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( PB_INT_ADD_OK( byteOffset, byteCount ) );
    PB_CHECK( byteOffset + byteCount == 0 || byteOffset + byteCount <= pbBufferLength( buf ) );
    return pbByteSinkWriteBytes(bs, byteCount > 0 ? pbBufferBacking(buf) + byteOffset : nullptr, byteCount);
}

int pbByteSinkWriteOuter(PbByteSink* bs, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( PB_INT_ADD_OK( byteOffset, byteCount ) );
    return pbByteSinkWriteLeading(bs, buf, byteOffset) &&
           pbByteSinkWriteTrailing(bs, buf, pbBufferLength(buf) - (byteOffset + byteCount));
}
