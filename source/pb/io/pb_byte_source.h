// A stream to read bytes from, such as a file or a buffer. Reading blocks until it has all that was asked for. The
// source ends with the first read that delivers less, or that fails.
//
// Only one thread may use a source at a time. A null source or buffer and a count below -1 end the process.
#pragma once
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(PbByteSource, pbByteSource, pb, PB_BYTE_SOURCE);

// A back end supplies these. They store a count, which is 0 when they are called, and return false when they fail. A
// count below the maximum means the end; one above it ends the process. Without a skip function, the source reads and
// throws away. It holds the closure, which may be null.
using PbByteSourceReadFunc = int (*)(PbObj* closure, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesRead);
using PbByteSourceSkipFunc = int (*)(PbObj* closure, int64_t maxByteCount, int64_t* bytesSkipped);
New<PbByteSource> pb___ByteSourceCreate(PbByteSourceReadFunc readFunc, PbByteSourceSkipFunc optionalSkipFunc,
                                        PbObj* closure);

// End stays false until a read has tried to go past the last byte. After an error both are true.
int pbByteSourceEnd(PbByteSource* bs);
int pbByteSourceError(PbByteSource* bs);

// These return the number of bytes read or skipped. Read appends them to *buf. For Read and Skip, -1 means up to the
// end, and after the end they return 0. ReadBytes takes no -1, and asks the back end even after the end.
int64_t pbByteSourceRead(PbByteSource* bs, Ref<PbBuffer>* buf, int64_t maxByteCount);
int64_t pbByteSourceReadBytes(PbByteSource* bs, uint8_t* bytes, int64_t maxByteCount);
int64_t pbByteSourceSkip(PbByteSource* bs, int64_t maxByteCount);
}
