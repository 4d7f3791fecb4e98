// A stream to write bytes to, such as a file or a buffer. Every function that writes or flushes returns false when the
// sink has failed, now or earlier, so a producer may write everything and ask once at the end. Freeing a sink flushes
// it, but only pbByteSinkFlush tells whether that worked.
//
// Only one thread may use a sink at a time. A null sink, a negative count and a range outside the buffer end the
// process.
#pragma once
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(PbByteSink, pbByteSink, pb, PB_BYTE_SINK);

// A back end supplies these two. They return false when they fail, and then neither is called again. byteCount is above
// 0. The sink holds the closure, which may be null.
using PbByteSinkWriteFunc = int (*)(PbObj* closure, const uint8_t* bytes, int64_t byteCount);
using PbByteSinkFlushFunc = int (*)(PbObj* closure);
New<PbByteSink> pb___ByteSinkCreate(PbByteSinkWriteFunc writeFunc, PbByteSinkFlushFunc flushFunc, PbObj* closure);

int pbByteSinkError(PbByteSink* bs);

// Write the whole buffer, its first or last bytes, the bytes in a range (Inner), or all but those (Outer).
int pbByteSinkWrite(PbByteSink* bs, PbBuffer* buf);
int pbByteSinkWriteLeading(PbByteSink* bs, PbBuffer* buf, int64_t byteCount);
int pbByteSinkWriteTrailing(PbByteSink* bs, PbBuffer* buf, int64_t byteCount);
int pbByteSinkWriteInner(PbByteSink* bs, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
int pbByteSinkWriteOuter(PbByteSink* bs, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
int pbByteSinkWriteBytes(PbByteSink* bs, const uint8_t* bytes, int64_t byteCount);
int pbByteSinkFlush(PbByteSink* bs);
}
