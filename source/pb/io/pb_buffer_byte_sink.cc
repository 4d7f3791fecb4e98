#include "pb/io/pb_buffer_byte_sink.h"

struct PbBufferByteSink : pb::Object<PbBufferByteSink, pb___sort_PB_BUFFER_BYTE_SINK> {
    Ref<PbBuffer> buffer = pbBufferCreate();
};

PB_DEFINE_TYPE(PbBufferByteSink, pbBufferByteSink, pb, PB_BUFFER_BYTE_SINK);

static int write(PbObj* closure, const uint8_t* bytes, int64_t byteCount) {
    PbBufferByteSink* bbs = pbBufferByteSinkFrom(closure);
    if (byteCount > pbBufferSpace(bbs->buffer)) return false;
    pbBufferAppendBytes(&bbs->buffer, bytes, byteCount);
    return true;
}

static int flush(PbObj*) { return true; }

New<PbBufferByteSink> pbBufferByteSinkCreate() { return pb::make<PbBufferByteSink>(); }

New<PbByteSink> pbBufferByteSinkByteSink(PbBufferByteSink* bbs) {
    PB_CHECK( bbs );
    return pb___ByteSinkCreate(write, flush, bbs);
}

New<PbBuffer> pbBufferByteSinkBuffer(PbBufferByteSink* bbs) {
    PB_CHECK( bbs );
    return bbs->buffer;
}
