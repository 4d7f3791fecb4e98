// Writes a header (pb_header.h) to a byte sink, and then passes the data on to it. Only one thread at a time may use it
// and its sinks. A null argument other than the header ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbByteSink;
struct PbHeader;

extern "C" {
PB_TYPE(PbHeaderByteSink, pbHeaderByteSink, pb, PB_HEADER_BYTE_SINK);

// Writes the header at once, unless it is null. If that fails, later writes fail too.
New<PbHeaderByteSink> pbHeaderByteSinkCreate(PbByteSink* bs, PbHeader* hdr);
New<PbByteSink> pbHeaderByteSinkByteSink(PbHeaderByteSink* hbs);  // a new sink for the data
New<PbHeader> pbHeaderByteSinkHeader(PbHeaderByteSink* hbs);      // null if none was given
int pbHeaderByteSinkHasHeader(PbHeaderByteSink* hbs);
}
