// Writes the older byte code of values, over which trust tokens are signed and which other processes read.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbIdentifier;
struct PbStore;
struct PbVector;

extern "C" {
PB_TYPE(PbEncoder, pbEncoder, pb, PB_ENCODER);
New<PbEncoder> pbEncoderCreate();
New<PbBuffer> pbEncoderBuffer(PbEncoder* enc);
int64_t pbEncoderLength(PbEncoder* enc);
void pbEncoderClear(PbEncoder* enc);

void pbEncoderWrite(PbEncoder* enc, PbBuffer* buf);
void pbEncoderWriteLeading(PbEncoder* enc, PbBuffer* buf, int64_t byteCount);
void pbEncoderWriteTrailing(PbEncoder* enc, PbBuffer* buf, int64_t byteCount);
void pbEncoderWriteInner(PbEncoder* enc, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
void pbEncoderWriteOuter(PbEncoder* enc, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
void pbEncoderWriteByte(PbEncoder* enc, uint8_t byte);
void pbEncoderWriteBytes(PbEncoder* enc, const uint8_t* bytes, int64_t byteCount);
void pbEncoderWriteZero(PbEncoder* enc, int64_t byteCount);  // bytes 00
void pbEncoderWriteOne(PbEncoder* enc, int64_t byteCount);   // bytes FF
void pbEncoderWriteEncoder(PbEncoder* enc, PbEncoder* src);

void pbEncoderEncodeBool(PbEncoder* enc, int b);
void pbEncoderEncodeInt(PbEncoder* enc, int64_t i);
void pbEncoderEncodeChar(PbEncoder* enc, uint32_t ch);
void pbEncoderEncodeChars(PbEncoder* enc, const uint32_t* chs, int64_t length);  // without their number
void pbEncoderEncodeString(PbEncoder* enc, PbString* pbs);
void pbEncoderEncodeBuffer(PbEncoder* enc, PbBuffer* buf);
void pbEncoderEncodeStore(PbEncoder* enc, PbStore* store);
void pbEncoderEncodeStringVector(PbEncoder* enc, PbVector* vec);
void pbEncoderEncodeIdentifier(PbEncoder* enc, PbIdentifier* id);
void pbEncoderEncodeOptionalString(PbEncoder* enc, PbString* pbs);
void pbEncoderEncodeOptionalBuffer(PbEncoder* enc, PbBuffer* buf);
void pbEncoderEncodeOptionalStore(PbEncoder* enc, PbStore* store);
void pbEncoderEncodeOptionalStringVector(PbEncoder* enc, PbVector* vec);
void pbEncoderEncodeOptionalIdentifier(PbEncoder* enc, PbIdentifier* id);
}
