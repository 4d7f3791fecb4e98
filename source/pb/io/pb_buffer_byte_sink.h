// Collects what is written to its byte sinks in a buffer.
#pragma once
#include "pb/io/pb_byte_sink.h"

extern "C" {
PB_TYPE(PbBufferByteSink, pbBufferByteSink, pb, PB_BUFFER_BYTE_SINK);
New<PbBufferByteSink> pbBufferByteSinkCreate();
New<PbByteSink> pbBufferByteSinkByteSink(PbBufferByteSink* bbs);
New<PbBuffer> pbBufferByteSinkBuffer(PbBufferByteSink* bbs);  // what has come so far
}
