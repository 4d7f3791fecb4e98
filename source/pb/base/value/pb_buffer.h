// Bytes, or bits: the length is counted in bits, bit 0 being the highest of the first byte. Of each pair of functions
// one counts in bytes and one, Bit, in bits; the former serve a buffer of any length.
#pragma once
#include <string_view>
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbBuffer, pbBuffer, pb, PB_BUFFER);
New<PbBuffer> pbBufferCreate();
New<PbBuffer> pbBufferCreateFrom(PbBuffer* src);
New<PbBuffer> pbBufferCreateFromBytesUse(uint8_t* bytes, int64_t byteCount);  // takes over the block
New<PbBuffer> pbBufferCreateFromBytesUseWithRef(const uint8_t* bytes, int64_t byteCount, PbObj* ref);  // ref owns it
New<PbBuffer> pbBufferCreateFromBytesCopy(const uint8_t* bytes, int64_t byteCount);
New<PbBuffer> pbBufferCreateFromByte(int byte);
New<PbBuffer> pbBufferCreateFromBits(int64_t value, int64_t bitCount);

int64_t pbBufferLength(PbBuffer* buf);  // whole bytes
int64_t pbBufferBitLength(PbBuffer* buf);
int pbBufferBitIsAligned(PbBuffer* buf);
int64_t pbBufferSpace(PbBuffer* buf);  // by how much it may ever grow
int64_t pbBufferBitSpace(PbBuffer* buf);
const uint8_t* pbBufferBacking(PbBuffer* buf);  // until somebody changes the buffer
const uint8_t* pbBufferBitBacking(PbBuffer* buf);

New<PbBuffer> pbBufferRead(PbBuffer* buf, int64_t byteIdx, int64_t byteCount);
New<PbBuffer> pbBufferBitRead(PbBuffer* buf, int64_t bitIdx, int64_t bitCount);
int64_t pbBufferReadBits(PbBuffer* buf, int64_t byteIdx, int64_t bitCount);  // as the low bits of the result
int64_t pbBufferBitReadBits(PbBuffer* buf, int64_t bitIdx, int64_t bitCount);
uint8_t pbBufferReadByte(PbBuffer* buf, int64_t byteIdx);
uint8_t pbBufferBitReadByte(PbBuffer* buf, int64_t bitIdx);
void pbBufferReadBytes(PbBuffer* buf, int64_t byteIdx, uint8_t* bytes, int64_t byteCount);
void pbBufferBitReadBytes(PbBuffer* buf, int64_t bitIdx, uint8_t* bytes, int64_t byteCount);

// The data may be another buffer (all, its first, its last, a range, or all but that), the low bits of a number, a byte
// or many, zeros, ones, or the zeros that complete the buffer's last byte.
void pbBufferWrite(PbBuffer** buf, int64_t byteIdx, PbBuffer* src);
void pbBufferWriteLeading(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferWriteTrailing(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferWriteInner(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferWriteOuter(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferWriteBits(PbBuffer** buf, int64_t byteIdx, int64_t value, int64_t bitCount);
void pbBufferWriteByte(PbBuffer** buf, int64_t byteIdx, int byte);
void pbBufferWriteByteRun(PbBuffer** buf, int64_t byteIdx, int byte, int64_t byteCount);
void pbBufferWriteBytes(PbBuffer** buf, int64_t byteIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferWriteZero(PbBuffer** buf, int64_t byteIdx, int64_t byteCount);
void pbBufferWriteOne(PbBuffer** buf, int64_t byteIdx, int64_t byteCount);
void pbBufferInsert(PbBuffer** buf, int64_t byteIdx, PbBuffer* src);
void pbBufferInsertLeading(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferInsertTrailing(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferInsertInner(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferInsertOuter(PbBuffer** buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferInsertBits(PbBuffer** buf, int64_t byteIdx, int64_t value, int64_t bitCount);
void pbBufferInsertByte(PbBuffer** buf, int64_t byteIdx, int byte);
void pbBufferInsertByteRun(PbBuffer** buf, int64_t byteIdx, int byte, int64_t byteCount);
void pbBufferInsertBytes(PbBuffer** buf, int64_t byteIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferInsertZero(PbBuffer** buf, int64_t byteIdx, int64_t byteCount);
void pbBufferInsertOne(PbBuffer** buf, int64_t byteIdx, int64_t byteCount);
void pbBufferInsertAlignment(PbBuffer** buf, int64_t byteIdx);
void pbBufferPrepend(PbBuffer** buf, PbBuffer* src);
void pbBufferPrependLeading(PbBuffer** buf, PbBuffer* src, int64_t byteCount);
void pbBufferPrependTrailing(PbBuffer** buf, PbBuffer* src, int64_t byteCount);
void pbBufferPrependInner(PbBuffer** buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferPrependOuter(PbBuffer** buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferPrependBits(PbBuffer** buf, int64_t value, int64_t bitCount);
void pbBufferPrependByte(PbBuffer** buf, int byte);
void pbBufferPrependByteRun(PbBuffer** buf, int byte, int64_t byteCount);
void pbBufferPrependBytes(PbBuffer** buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferPrependZero(PbBuffer** buf, int64_t byteCount);
void pbBufferPrependOne(PbBuffer** buf, int64_t byteCount);
void pbBufferPrependAlignment(PbBuffer** buf);
void pbBufferAppend(PbBuffer** buf, PbBuffer* src);
void pbBufferAppendLeading(PbBuffer** buf, PbBuffer* src, int64_t byteCount);
void pbBufferAppendTrailing(PbBuffer** buf, PbBuffer* src, int64_t byteCount);
void pbBufferAppendInner(PbBuffer** buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferAppendOuter(PbBuffer** buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferAppendBits(PbBuffer** buf, int64_t value, int64_t bitCount);
void pbBufferAppendByte(PbBuffer** buf, int byte);
void pbBufferAppendByteRun(PbBuffer** buf, int byte, int64_t byteCount);
void pbBufferAppendBytes(PbBuffer** buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferAppendZero(PbBuffer** buf, int64_t byteCount);
void pbBufferAppendOne(PbBuffer** buf, int64_t byteCount);
void pbBufferAppendAlignment(PbBuffer** buf);

void pbBufferBitWrite(PbBuffer** buf, int64_t bitIdx, PbBuffer* src);
void pbBufferBitWriteLeading(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitWriteTrailing(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitWriteInner(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitWriteOuter(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitWriteBits(PbBuffer** buf, int64_t bitIdx, int64_t value, int64_t bitCount);
void pbBufferBitWriteByte(PbBuffer** buf, int64_t bitIdx, int byte);
void pbBufferBitWriteByteRun(PbBuffer** buf, int64_t bitIdx, int byte, int64_t byteCount);
void pbBufferBitWriteBytes(PbBuffer** buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitWriteZero(PbBuffer** buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitWriteOne(PbBuffer** buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitInsert(PbBuffer** buf, int64_t bitIdx, PbBuffer* src);
void pbBufferBitInsertLeading(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitInsertTrailing(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitInsertInner(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitInsertOuter(PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitInsertBits(PbBuffer** buf, int64_t bitIdx, int64_t value, int64_t bitCount);
void pbBufferBitInsertByte(PbBuffer** buf, int64_t bitIdx, int byte);
void pbBufferBitInsertByteRun(PbBuffer** buf, int64_t bitIdx, int byte, int64_t byteCount);
void pbBufferBitInsertBytes(PbBuffer** buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitInsertZero(PbBuffer** buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitInsertOne(PbBuffer** buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitInsertAlignment(PbBuffer** buf, int64_t bitIdx);
void pbBufferBitPrepend(PbBuffer** buf, PbBuffer* src);
void pbBufferBitPrependLeading(PbBuffer** buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitPrependTrailing(PbBuffer** buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitPrependInner(PbBuffer** buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitPrependOuter(PbBuffer** buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitPrependBits(PbBuffer** buf, int64_t value, int64_t bitCount);
void pbBufferBitPrependByte(PbBuffer** buf, int byte);
void pbBufferBitPrependByteRun(PbBuffer** buf, int byte, int64_t byteCount);
void pbBufferBitPrependBytes(PbBuffer** buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitPrependZero(PbBuffer** buf, int64_t bitCount);
void pbBufferBitPrependOne(PbBuffer** buf, int64_t bitCount);
void pbBufferBitPrependAlignment(PbBuffer** buf);
void pbBufferBitAppend(PbBuffer** buf, PbBuffer* src);
void pbBufferBitAppendLeading(PbBuffer** buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitAppendTrailing(PbBuffer** buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitAppendInner(PbBuffer** buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitAppendOuter(PbBuffer** buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitAppendBits(PbBuffer** buf, int64_t value, int64_t bitCount);
void pbBufferBitAppendByte(PbBuffer** buf, int byte);
void pbBufferBitAppendByteRun(PbBuffer** buf, int byte, int64_t byteCount);
void pbBufferBitAppendBytes(PbBuffer** buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitAppendZero(PbBuffer** buf, int64_t bitCount);
void pbBufferBitAppendOne(PbBuffer** buf, int64_t bitCount);
void pbBufferBitAppendAlignment(PbBuffer** buf);

void pbBufferDelInner(PbBuffer** buf, int64_t byteOffset, int64_t byteCount);
void pbBufferDelOuter(PbBuffer** buf, int64_t byteOffset, int64_t byteCount);  // keeps the range
void pbBufferDelLeading(PbBuffer** buf, int64_t byteCount);
void pbBufferDelTrailing(PbBuffer** buf, int64_t byteCount);
void pbBufferBitDelInner(PbBuffer** buf, int64_t bitOffset, int64_t bitCount);
void pbBufferBitDelOuter(PbBuffer** buf, int64_t bitOffset, int64_t bitCount);
void pbBufferBitDelLeading(PbBuffer** buf, int64_t bitCount);
void pbBufferBitDelTrailing(PbBuffer** buf, int64_t bitCount);
void pbBufferClear(PbBuffer** buf);

void pb___BufferStartup();
void pb___BufferShutdown();
}

namespace pb {
// What pbBufferBacking lends, and the way back.
inline std::string_view bytes(PbBuffer* buf) {
    return {reinterpret_cast<const char*>(pbBufferBacking(buf)), size_t(pbBufferLength(buf))};
}

inline void append(PbBuffer** buf, std::string_view bytes) {
    pbBufferAppendBytes(buf, reinterpret_cast<const uint8_t*>(bytes.data()), int64_t(bytes.size()));
}

inline New<PbBuffer> buffer(std::string_view bytes) {
    return pbBufferCreateFromBytesCopy(reinterpret_cast<const uint8_t*>(bytes.data()), int64_t(bytes.size()));
}
}  // namespace pb
