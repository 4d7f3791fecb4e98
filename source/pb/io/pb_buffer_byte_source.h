// Reads a buffer. Its byte sources share one position.
#pragma once
#include "pb/io/pb_byte_source.h"

extern "C" {
PB_TYPE(PbBufferByteSource, pbBufferByteSource, pb, PB_BUFFER_BYTE_SOURCE);
New<PbBufferByteSource> pbBufferByteSourceCreate(PbBuffer* src);
New<PbByteSource> pbBufferByteSourceByteSource(PbBufferByteSource* bbs);
New<PbBuffer> pbBufferByteSourceBuffer(PbBufferByteSource* bbs);
}
