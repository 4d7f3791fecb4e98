// Writes values in the older byte code, over which trust tokens are signed and which other processes read. The bytes
// say nothing of their types: a PbDecoder must read the same items in the same order.
//
// An encoder changes in place and has no lock: one thread at a time. A null argument ends the process, except as the
// value of an Optional function.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbIdentifier;
struct PbStore;
struct PbVector;

extern "C" {
PB_TYPE(PbEncoder, pbEncoder, pb, PB_ENCODER);
New<PbEncoder> pbEncoderCreate();

// What has been written so far, and its length in bytes. Later writes don't alter the returned buffer.
New<PbBuffer> pbEncoderBuffer(PbEncoder* enc);
int64_t pbEncoderLength(PbEncoder* enc);
void pbEncoderClear(PbEncoder* enc);

// These append raw bytes, as the pbBufferAppend functions of the same names do.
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

// These append one item. An invalid character, and a buffer that does not consist of whole bytes, end the process.
void pbEncoderEncodeBool(PbEncoder* enc, int b);
void pbEncoderEncodeInt(PbEncoder* enc, int64_t i);
void pbEncoderEncodeChar(PbEncoder* enc, uint32_t ch);
void pbEncoderEncodeChars(PbEncoder* enc, const uint32_t* chs, int64_t length);  // without their number
void pbEncoderEncodeString(PbEncoder* enc, PbString* pbs);
void pbEncoderEncodeBuffer(PbEncoder* enc, PbBuffer* buf);
void pbEncoderEncodeStore(PbEncoder* enc, PbStore* store);

// Elements that are no strings are written as their text (pbObjToString).
void pbEncoderEncodeStringVector(PbEncoder* enc, PbVector* vec);

void pbEncoderEncodeIdentifier(PbEncoder* enc, PbIdentifier* id);

// These write whether the value is there, and then the value if it is not null.
void pbEncoderEncodeOptionalString(PbEncoder* enc, PbString* pbs);
void pbEncoderEncodeOptionalBuffer(PbEncoder* enc, PbBuffer* buf);
void pbEncoderEncodeOptionalStore(PbEncoder* enc, PbStore* store);
void pbEncoderEncodeOptionalStringVector(PbEncoder* enc, PbVector* vec);
void pbEncoderEncodeOptionalIdentifier(PbEncoder* enc, PbIdentifier* id);
}
