// Stores in the byte code of PbEncoder. Any thread may call, with an encoder or decoder of its own.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbDecoder;
struct PbEncoder;
struct PbStore;

extern "C" {
void pbStoreLegacyBinaryEncodeToEncoder(PbStore* store, PbEncoder* enc);
New<PbBuffer> pbStoreLegacyBinaryEncodeToBuffer(PbStore* store);

// These return null for malformed bytes, an invalid address, and stores that are nested more than 100 deep. The
// decoder's error is set then. FromBuffer also returns null if bytes are left over.
New<PbStore> pbStoreLegacyBinaryTryDecodeFromDecoder(PbDecoder* dec);
New<PbStore> pbStoreLegacyBinaryTryDecodeFromBuffer(PbBuffer* buf);
New<PbStore> pb___StoreLegacyBinaryTryDecodeFromDecoder(PbDecoder* dec, int64_t depth);
}
