// Stores in the byte code of PbEncoder.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbDecoder;
struct PbEncoder;
struct PbStore;

extern "C" {
void pbStoreLegacyBinaryEncodeToEncoder(PbStore* store, PbEncoder* enc);
New<PbBuffer> pbStoreLegacyBinaryEncodeToBuffer(PbStore* store);
New<PbStore> pbStoreLegacyBinaryTryDecodeFromDecoder(PbDecoder* dec);
New<PbStore> pbStoreLegacyBinaryTryDecodeFromBuffer(PbBuffer* buf);  // which it must use up
New<PbStore> pb___StoreLegacyBinaryTryDecodeFromDecoder(PbDecoder* dec, int64_t depth);
}
