// A sequence of bytes or, more exactly, of bits: its length need not be a multiple of 8. Bit 0 is the highest bit of
// the first byte. As with every value (see pb_object.h), any thread may read it, and a function that changes it first
// replaces the caller's reference by a copy if others hold it too. Buffers are ordered by their bits.
//
// Most functions come in pairs. Those named pbBufferBit... count indexes and ranges in bits, the others in bytes; the
// names of the parameters show the unit. Both kinds work on a buffer of any length.
//
// No function returns null, except Backing. These end the process: a null buffer, a negative index or count, a range
// that does not lie within its buffer, and null bytes with a count above 0.
#pragma once
#include <string_view>
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbBuffer, pbBuffer, pb, PB_BUFFER);
New<PbBuffer> pbBufferCreate();  // the empty buffer that everybody shares
New<PbBuffer> pbBufferCreateFrom(PbBuffer* src);
New<PbBuffer> pbBufferCreateFromBytesCopy(const uint8_t* bytes, int64_t byteCount);
New<PbBuffer> pbBufferCreateFromByte(int byte);
New<PbBuffer> pbBufferCreateFromBits(int64_t value, int64_t bitCount);  // the lowest 0 to 64 bits of value

// Takes over a block from pbMemAlloc.
New<PbBuffer> pbBufferCreateFromBytesUse(uint8_t* bytes, int64_t byteCount);

// Uses memory that belongs to the object ref, which must not be null, and holds a reference to it. That memory is
// never written: a change that would do so makes a copy first.
New<PbBuffer> pbBufferCreateFromBytesUseWithRef(const uint8_t* bytes, int64_t byteCount, PbObj* ref);

int64_t pbBufferLength(PbBuffer* buf);  // an incomplete last byte is not counted
int64_t pbBufferBitLength(PbBuffer* buf);
int pbBufferBitIsAligned(PbBuffer* buf);  // whether the length is a whole number of bytes

// How much can be added before the length in bits would overflow. This says nothing about memory.
int64_t pbBufferSpace(PbBuffer* buf);
int64_t pbBufferBitSpace(PbBuffer* buf);

// Both lend the content, for as long as the buffer is held and unchanged. It may be null for an empty buffer.
const uint8_t* pbBufferBacking(PbBuffer* buf);
const uint8_t* pbBufferBitBacking(PbBuffer* buf);

// These copy a range out of the buffer. ReadBits returns up to 64 bits as the lowest bits of a number, the first of
// them highest; asking for more ends the process.
New<PbBuffer> pbBufferRead(PbBuffer* buf, int64_t byteIdx, int64_t byteCount);
New<PbBuffer> pbBufferBitRead(PbBuffer* buf, int64_t bitIdx, int64_t bitCount);
int64_t pbBufferReadBits(PbBuffer* buf, int64_t byteIdx, int64_t bitCount);
int64_t pbBufferBitReadBits(PbBuffer* buf, int64_t bitIdx, int64_t bitCount);
uint8_t pbBufferReadByte(PbBuffer* buf, int64_t byteIdx);
uint8_t pbBufferBitReadByte(PbBuffer* buf, int64_t bitIdx);
void pbBufferReadBytes(PbBuffer* buf, int64_t byteIdx, uint8_t* bytes, int64_t byteCount);
void pbBufferBitReadBytes(PbBuffer* buf, int64_t bitIdx, uint8_t* bytes, int64_t byteCount);

// Write overwrites bits that are there, and never makes the buffer longer. Insert puts the data before the index, which
// may be anything from 0 to the length. The end of a name says what the data is:
//     (nothing)          all of src, which may be the buffer itself
//     Leading, Trailing  the first or the last part of src
//     Inner, Outer       a range of src, or all of src except that range
//     Bits               the lowest 0 to 64 bits of value, the highest of them first
//     Byte, ByteRun      one byte, or byteCount copies of it
//     Bytes              bytes from memory, which may be the buffer's own
//     Zero, One          a run of 0 bits, or of 1 bits
//     Alignment          the 0 to 7 zero bits that make the length a whole number of bytes
void pbBufferWrite(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src);
void pbBufferWriteLeading(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferWriteTrailing(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferWriteInner(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferWriteOuter(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferWriteBits(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t value, int64_t bitCount);
void pbBufferWriteByte(Ref<PbBuffer>* buf, int64_t byteIdx, int byte);
void pbBufferWriteByteRun(Ref<PbBuffer>* buf, int64_t byteIdx, int byte, int64_t byteCount);
void pbBufferWriteBytes(Ref<PbBuffer>* buf, int64_t byteIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferWriteZero(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount);
void pbBufferWriteOne(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount);

void pbBufferInsert(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src);
void pbBufferInsertLeading(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferInsertTrailing(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount);
void pbBufferInsertInner(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferInsertOuter(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferInsertBits(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t value, int64_t bitCount);
void pbBufferInsertByte(Ref<PbBuffer>* buf, int64_t byteIdx, int byte);
void pbBufferInsertByteRun(Ref<PbBuffer>* buf, int64_t byteIdx, int byte, int64_t byteCount);
void pbBufferInsertBytes(Ref<PbBuffer>* buf, int64_t byteIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferInsertZero(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount);
void pbBufferInsertOne(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount);
void pbBufferInsertAlignment(Ref<PbBuffer>* buf, int64_t byteIdx);

void pbBufferPrepend(Ref<PbBuffer>* buf, PbBuffer* src);
void pbBufferPrependLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount);
void pbBufferPrependTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount);
void pbBufferPrependInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferPrependOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferPrependBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount);
void pbBufferPrependByte(Ref<PbBuffer>* buf, int byte);
void pbBufferPrependByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount);
void pbBufferPrependBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferPrependZero(Ref<PbBuffer>* buf, int64_t byteCount);
void pbBufferPrependOne(Ref<PbBuffer>* buf, int64_t byteCount);
void pbBufferPrependAlignment(Ref<PbBuffer>* buf);

void pbBufferAppend(Ref<PbBuffer>* buf, PbBuffer* src);
void pbBufferAppendLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount);
void pbBufferAppendTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount);
void pbBufferAppendInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferAppendOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount);
void pbBufferAppendBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount);
void pbBufferAppendByte(Ref<PbBuffer>* buf, int byte);
void pbBufferAppendByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount);
void pbBufferAppendBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferAppendZero(Ref<PbBuffer>* buf, int64_t byteCount);
void pbBufferAppendOne(Ref<PbBuffer>* buf, int64_t byteCount);
void pbBufferAppendAlignment(Ref<PbBuffer>* buf);

// The same, at any bit.
void pbBufferBitWrite(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src);
void pbBufferBitWriteLeading(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitWriteTrailing(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitWriteInner(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitWriteOuter(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitWriteBits(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t value, int64_t bitCount);
void pbBufferBitWriteByte(Ref<PbBuffer>* buf, int64_t bitIdx, int byte);
void pbBufferBitWriteByteRun(Ref<PbBuffer>* buf, int64_t bitIdx, int byte, int64_t byteCount);
void pbBufferBitWriteBytes(Ref<PbBuffer>* buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitWriteZero(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitWriteOne(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount);

void pbBufferBitInsert(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src);
void pbBufferBitInsertLeading(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitInsertTrailing(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount);
void pbBufferBitInsertInner(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitInsertOuter(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitInsertBits(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t value, int64_t bitCount);
void pbBufferBitInsertByte(Ref<PbBuffer>* buf, int64_t bitIdx, int byte);
void pbBufferBitInsertByteRun(Ref<PbBuffer>* buf, int64_t bitIdx, int byte, int64_t byteCount);
void pbBufferBitInsertBytes(Ref<PbBuffer>* buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitInsertZero(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitInsertOne(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount);
void pbBufferBitInsertAlignment(Ref<PbBuffer>* buf, int64_t bitIdx);

void pbBufferBitPrepend(Ref<PbBuffer>* buf, PbBuffer* src);
void pbBufferBitPrependLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitPrependTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitPrependInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitPrependOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitPrependBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount);
void pbBufferBitPrependByte(Ref<PbBuffer>* buf, int byte);
void pbBufferBitPrependByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount);
void pbBufferBitPrependBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitPrependZero(Ref<PbBuffer>* buf, int64_t bitCount);
void pbBufferBitPrependOne(Ref<PbBuffer>* buf, int64_t bitCount);
void pbBufferBitPrependAlignment(Ref<PbBuffer>* buf);

void pbBufferBitAppend(Ref<PbBuffer>* buf, PbBuffer* src);
void pbBufferBitAppendLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitAppendTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount);
void pbBufferBitAppendInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitAppendOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount);
void pbBufferBitAppendBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount);
void pbBufferBitAppendByte(Ref<PbBuffer>* buf, int byte);
void pbBufferBitAppendByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount);
void pbBufferBitAppendBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount);
void pbBufferBitAppendZero(Ref<PbBuffer>* buf, int64_t bitCount);
void pbBufferBitAppendOne(Ref<PbBuffer>* buf, int64_t bitCount);
void pbBufferBitAppendAlignment(Ref<PbBuffer>* buf);

// DelInner removes the range. DelOuter keeps the range and removes the rest.
void pbBufferDelInner(Ref<PbBuffer>* buf, int64_t byteOffset, int64_t byteCount);
void pbBufferDelOuter(Ref<PbBuffer>* buf, int64_t byteOffset, int64_t byteCount);
void pbBufferDelLeading(Ref<PbBuffer>* buf, int64_t byteCount);
void pbBufferDelTrailing(Ref<PbBuffer>* buf, int64_t byteCount);
void pbBufferBitDelInner(Ref<PbBuffer>* buf, int64_t bitOffset, int64_t bitCount);
void pbBufferBitDelOuter(Ref<PbBuffer>* buf, int64_t bitOffset, int64_t bitCount);
void pbBufferBitDelLeading(Ref<PbBuffer>* buf, int64_t bitCount);
void pbBufferBitDelTrailing(Ref<PbBuffer>* buf, int64_t bitCount);
void pbBufferClear(Ref<PbBuffer>* buf);

void pb___BufferStartup();
void pb___BufferShutdown();
}

namespace pb {
// The whole bytes of a buffer, lent as by pbBufferBacking.
inline std::string_view bytes(PbBuffer* buf) {
    return {reinterpret_cast<const char*>(pbBufferBacking(buf)), size_t(pbBufferLength(buf))};
}

// These two copy the bytes.
inline void append(Ref<PbBuffer>* buf, std::string_view bytes) {
    pbBufferAppendBytes(buf, reinterpret_cast<const uint8_t*>(bytes.data()), int64_t(bytes.size()));
}

inline New<PbBuffer> buffer(std::string_view bytes) {
    return pbBufferCreateFromBytesCopy(reinterpret_cast<const uint8_t*>(bytes.data()), int64_t(bytes.size()));
}
}  // namespace pb
