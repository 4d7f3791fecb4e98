// Reads what a PbEncoder has written, from a buffer that may come from anywhere. A function that meets malformed input
// or the end returns false and sets the error, and after that every read fails.
//
// A decoder changes in place and has no lock: one thread at a time. A null decoder and a negative length end the
// process.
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

// In bytes. After an error, the offset is the length and nothing remains.
int64_t pbDecoderLength(PbDecoder* dec);
int64_t pbDecoderOffset(PbDecoder* dec);
int64_t pbDecoderRemaining(PbDecoder* dec);

int pbDecoderError(PbDecoder* dec);
void pbDecoderSetError(PbDecoder* dec);

// These take raw bytes: all that are asked for, or none. TryRead appends them to *dest.
int pbDecoderTrySkip(PbDecoder* dec, int64_t length);
int pbDecoderTryRead(PbDecoder* dec, Ref<PbBuffer>* dest, int64_t length);
int pbDecoderTryReadBytes(PbDecoder* dec, uint8_t* bytes, int64_t length);
int pbDecoderTryReadByte(PbDecoder* dec, uint8_t* byte);

// The result pointer may be null, except for Chars; the item is read and checked all the same. On failure a single
// result is 0 or null. A result that is an object must be null or a reference of the caller, which is released.
int pbDecoderTryDecodeBool(PbDecoder* dec, int* b);
int pbDecoderTryDecodeInt(PbDecoder* dec, int64_t* i);
int pbDecoderTryDecodeChar(PbDecoder* dec, uint32_t* ch);
int pbDecoderTryDecodeChars(PbDecoder* dec, uint32_t* chs, int64_t length);
int pbDecoderTryDecodeString(PbDecoder* dec, Ref<PbString>* pbs);
int pbDecoderTryDecodeBuffer(PbDecoder* dec, Ref<PbBuffer>* buf);
int pbDecoderTryDecodeStore(PbDecoder* dec, Ref<PbStore>* store);
int pbDecoderTryDecodeStringVector(PbDecoder* dec, Ref<PbVector>* vec);

// Also returns false, but sets no error, for a well-formed buffer that is no identifier.
int pbDecoderTryDecodeIdentifier(PbDecoder* dec, Ref<PbIdentifier>* id);

// An item that is absent gives true and null.
int pbDecoderTryDecodeOptionalString(PbDecoder* dec, Ref<PbString>* pbs);
int pbDecoderTryDecodeOptionalBuffer(PbDecoder* dec, Ref<PbBuffer>* buf);
int pbDecoderTryDecodeOptionalStore(PbDecoder* dec, Ref<PbStore>* store);
int pbDecoderTryDecodeOptionalStringVector(PbDecoder* dec, Ref<PbVector>* vec);
int pbDecoderTryDecodeOptionalIdentifier(PbDecoder* dec, Ref<PbIdentifier>* id);
}
