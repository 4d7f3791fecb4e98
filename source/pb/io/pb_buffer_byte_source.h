// Reads a buffer as a stream. Only one thread at a time may use it and its sources. A null argument ends the process.
#pragma once
#include "pb/io/pb_byte_source.h"

extern "C" {
PB_TYPE(PbBufferByteSource, pbBufferByteSource, pb, PB_BUFFER_BYTE_SOURCE);
New<PbBufferByteSource> pbBufferByteSourceCreate(PbBuffer* src);

// Each call makes a new source, but all share one position. Reading never fails.
New<PbByteSource> pbBufferByteSourceByteSource(PbBufferByteSource* bbs);
New<PbBuffer> pbBufferByteSourceBuffer(PbBufferByteSource* bbs);  // all of it, also what has been read
}
