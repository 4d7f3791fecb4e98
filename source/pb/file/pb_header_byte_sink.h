// Writes a header in front of the bytes that go through it.
#pragma once
#include "pb/object/pb_object.h"

struct PbByteSink;
struct PbHeader;

extern "C" {
PB_TYPE(PbHeaderByteSink, pbHeaderByteSink, pb, PB_HEADER_BYTE_SINK);
New<PbHeaderByteSink> pbHeaderByteSinkCreate(PbByteSink* bs, PbHeader* hdr);
New<PbByteSink> pbHeaderByteSinkByteSink(PbHeaderByteSink* hbs);
New<PbHeader> pbHeaderByteSinkHeader(PbHeaderByteSink* hbs);
int pbHeaderByteSinkHasHeader(PbHeaderByteSink* hbs);
}
