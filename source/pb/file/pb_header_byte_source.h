// Reads a header (pb_header.h) from the start of a byte source, and then passes on the data that follows it. Only one
// thread at a time may use it and its sources. A null argument other than the location ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbByteSource;
struct PbHeader;
struct PbHeaderDecodeError;
struct PbLocation;

extern "C" {
PB_TYPE(PbHeaderByteSource, pbHeaderByteSource, pb, PB_HEADER_BYTE_SOURCE);

// Reads the header at once; it may be up to 1 MiB long. Never returns null. If there is no valid header, the result has
// a decode error, and reading its data fails.
//
// With keepBroken, a header that begins with a separator line but is invalid is no error: there is no header then, and
// the data begins at the first byte.
New<PbHeaderByteSource> pbHeaderByteSourceCreate(PbByteSource* bs, int keepBroken, PbLocation* baseLocation);

// Each call makes a new source for the data, but all share one position.
New<PbByteSource> pbHeaderByteSourceByteSource(PbHeaderByteSource* hbs);

// Each of these getters returns null when its Has function says no. The base location is where the data begins.
New<PbHeader> pbHeaderByteSourceHeader(PbHeaderByteSource* hbs);
int pbHeaderByteSourceHasHeader(PbHeaderByteSource* hbs);
New<PbHeaderDecodeError> pbHeaderByteSourceDecodeError(PbHeaderByteSource* hbs);
int pbHeaderByteSourceHasDecodeError(PbHeaderByteSource* hbs);
New<PbLocation> pbHeaderByteSourceBaseLocation(PbHeaderByteSource* hbs);
int pbHeaderByteSourceHasBaseLocation(PbHeaderByteSource* hbs);
}
