// Reads what PbEncoder writes. After its first error a decoder gives nothing more.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbIdentifier;
struct PbStore;
struct PbVector;

extern "C" {
PB_TYPE(PbDecoder, pbDecoder, pb, PB_DECODER);
New<PbDecoder> pbDecoderCreate(PbBuffer* buf);
New<PbBuffer> pbDecoderBuffer(PbDecoder* dec);
int64_t pbDecoderLength(PbDecoder* dec);
int64_t pbDecoderOffset(PbDecoder* dec);
int64_t pbDecoderRemaining(PbDecoder* dec);
int pbDecoderError(PbDecoder* dec);
void pbDecoderSetError(PbDecoder* dec);

int pbDecoderTrySkip(PbDecoder* dec, int64_t length);
int pbDecoderTryRead(PbDecoder* dec, PbBuffer** dest, int64_t length);  // appends
int pbDecoderTryReadBytes(PbDecoder* dec, uint8_t* bytes, int64_t length);
int pbDecoderTryReadByte(PbDecoder* dec, uint8_t* byte);

// Without a place for the result, the item is read and checked all the same.
int pbDecoderTryDecodeBool(PbDecoder* dec, int* b);
int pbDecoderTryDecodeInt(PbDecoder* dec, int64_t* i);
int pbDecoderTryDecodeChar(PbDecoder* dec, uint32_t* ch);
int pbDecoderTryDecodeChars(PbDecoder* dec, uint32_t* chs, int64_t length);
int pbDecoderTryDecodeString(PbDecoder* dec, PbString** pbs);
int pbDecoderTryDecodeBuffer(PbDecoder* dec, PbBuffer** buf);
int pbDecoderTryDecodeStore(PbDecoder* dec, PbStore** store);
int pbDecoderTryDecodeStringVector(PbDecoder* dec, PbVector** vec);
int pbDecoderTryDecodeIdentifier(PbDecoder* dec, PbIdentifier** id);
int pbDecoderTryDecodeOptionalString(PbDecoder* dec, PbString** pbs);
int pbDecoderTryDecodeOptionalBuffer(PbDecoder* dec, PbBuffer** buf);
int pbDecoderTryDecodeOptionalStore(PbDecoder* dec, PbStore** store);
int pbDecoderTryDecodeOptionalStringVector(PbDecoder* dec, PbVector** vec);
int pbDecoderTryDecodeOptionalIdentifier(PbDecoder* dec, PbIdentifier** id);
}
