// A stream to read bytes from. It ends with the first read that delivers less than was asked for, or that fails.
#pragma once
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(PbByteSource, pbByteSource, pb, PB_BYTE_SOURCE);

// What a back end supplies: both return false when they fail. The count starts at 0; less than the maximum is the end.
using PbByteSourceReadFunc = int (*)(PbObj* closure, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesRead);
using PbByteSourceSkipFunc = int (*)(PbObj* closure, int64_t maxByteCount, int64_t* bytesSkipped);
New<PbByteSource> pb___ByteSourceCreate(PbByteSourceReadFunc readFunc, PbByteSourceSkipFunc optionalSkipFunc,
                                        PbObj* closure);

int pbByteSourceEnd(PbByteSource* bs);
int pbByteSourceError(PbByteSource* bs);
int64_t pbByteSourceRead(PbByteSource* bs, PbBuffer** buf, int64_t maxByteCount);  // appends; -1: up to the end
int64_t pbByteSourceReadBytes(PbByteSource* bs, uint8_t* bytes, int64_t maxByteCount);
int64_t pbByteSourceSkip(PbByteSource* bs, int64_t maxByteCount);  // -1: up to the end
}
