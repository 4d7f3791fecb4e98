// A stream to write bytes to. Its error is sticky: a producer writes everything and asks once at the end.
#pragma once
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(PbByteSink, pbByteSink, pb, PB_BYTE_SINK);

// What a back end supplies: both return false when they fail, and are not called again then. Counts are above 0.
using PbByteSinkWriteFunc = int (*)(PbObj* closure, const uint8_t* bytes, int64_t byteCount);
using PbByteSinkFlushFunc = int (*)(PbObj* closure);
New<PbByteSink> pb___ByteSinkCreate(PbByteSinkWriteFunc writeFunc, PbByteSinkFlushFunc flushFunc, PbObj* closure);

int pbByteSinkError(PbByteSink* bs);
int pbByteSinkWrite(PbByteSink* bs, PbBuffer* buf);
int pbByteSinkWriteLeading(PbByteSink* bs, PbBuffer* buf, int64_t byteCount);
int pbByteSinkWriteTrailing(PbByteSink* bs, PbBuffer* buf, int64_t byteCount);
int pbByteSinkWriteInner(PbByteSink* bs, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
int pbByteSinkWriteOuter(PbByteSink* bs, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
int pbByteSinkWriteBytes(PbByteSink* bs, const uint8_t* bytes, int64_t byteCount);
int pbByteSinkFlush(PbByteSink* bs);
}
