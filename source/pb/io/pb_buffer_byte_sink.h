// Collects bytes in a buffer. Only one thread at a time may use it and its sinks. A null argument ends the process.
#pragma once
#include "pb/io/pb_byte_sink.h"

extern "C" {
PB_TYPE(PbBufferByteSink, pbBufferByteSink, pb, PB_BUFFER_BYTE_SINK);
New<PbBufferByteSink> pbBufferByteSinkCreate();

// Each call makes a new sink that appends to the same buffer. A write fails only when the buffer can't grow that large.
New<PbByteSink> pbBufferByteSinkByteSink(PbBufferByteSink* bbs);

// What has been written so far. Later writes do not change the buffer that was returned.
New<PbBuffer> pbBufferByteSinkBuffer(PbBufferByteSink* bbs);
}
