// Reads the header from the front of a byte source and hands on the rest. Without a valid header it gives no bytes.
#pragma once
#include "pb/object/pb_object.h"

struct PbByteSource;
struct PbHeader;
struct PbHeaderDecodeError;
struct PbLocation;

extern "C" {
PB_TYPE(PbHeaderByteSource, pbHeaderByteSource, pb, PB_HEADER_BYTE_SOURCE);
// With keepBroken, data that begins with a broken header is handed on from its first byte.
New<PbHeaderByteSource> pbHeaderByteSourceCreate(PbByteSource* bs, int keepBroken, PbLocation* baseLocation);
New<PbByteSource> pbHeaderByteSourceByteSource(PbHeaderByteSource* hbs);
New<PbHeader> pbHeaderByteSourceHeader(PbHeaderByteSource* hbs);
int pbHeaderByteSourceHasHeader(PbHeaderByteSource* hbs);
New<PbHeaderDecodeError> pbHeaderByteSourceDecodeError(PbHeaderByteSource* hbs);
int pbHeaderByteSourceHasDecodeError(PbHeaderByteSource* hbs);
New<PbLocation> pbHeaderByteSourceBaseLocation(PbHeaderByteSource* hbs);
int pbHeaderByteSourceHasBaseLocation(PbHeaderByteSource* hbs);
}
