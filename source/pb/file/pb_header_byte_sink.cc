#include "pb/file/pb_header_byte_sink.h"
#include "pb/file/pb_header.h"
#include "pb/io/pb_byte_sink.h"
#include "pb/object/pb_record.h"

struct PbHeaderByteSink : pb::Object<PbHeaderByteSink, pb___sort_PB_HEADER_BYTE_SINK> {
    Ref<PbByteSink> byteSink;
    Ref<PbHeader> header;
};

PB_DEFINE_TYPE(PbHeaderByteSink, pbHeaderByteSink, pb, PB_HEADER_BYTE_SINK);
PB_GET(pbHeaderByteSink, hbs, Header, header);
PB_HAS(pbHeaderByteSink, hbs, Header, header);

New<PbHeaderByteSink> pbHeaderByteSinkCreate(PbByteSink* bs, PbHeader* hdr) {
    PB_CHECK( bs );
    if (hdr) pbByteSinkWrite(bs, Ref(pbHeaderEncode(hdr)));
    Ref<PbHeaderByteSink> hbs = pb::make<PbHeaderByteSink>();
    hbs->byteSink = bs;
    hbs->header = hdr;
    return hbs;
}

New<PbByteSink> pbHeaderByteSinkByteSink(PbHeaderByteSink* hbs) {
    PB_CHECK( hbs );
    auto write = [](PbObj* closure, const uint8_t* bytes, int64_t byteCount) {
        return pbByteSinkWriteBytes(pbHeaderByteSinkFrom(closure)->byteSink, bytes, byteCount);
    };
    auto flush = [](PbObj* closure) { return pbByteSinkFlush(pbHeaderByteSinkFrom(closure)->byteSink); };
    return pb___ByteSinkCreate(write, flush, hbs);
}
