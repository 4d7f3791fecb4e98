#include "pb/base/value/pb_buffer.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <string>
#include "pb/base/text/pb_string.h"
#include "pb/sys/pb_int.h"

// Counts of bytes and bits: not negative, and the bits of all bytes can be counted.
constexpr bool PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK(int64_t value) { return value >= 0; }

constexpr bool PB___INT_UNSIGNED_ADD_OK(int64_t a, int64_t b) { return PB_INT_ADD_OK(a, b); }

constexpr bool BYTES_TO_BITS_OK(int64_t bytes) { return bytes <= PB_INT_MAX / 8; }

#define BITS(count) (PB_CHECK( PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( count ) ), count)
#define BYTES(count) \
    (PB_CHECK( PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( count ) ), PB_CHECK( BYTES_TO_BITS_OK( count ) ), 8 * count)

// Bits in memory, bit 0 being the highest of byte 0. Numbers have at most 64.
static int64_t readBits(const uint8_t* data, int64_t bit, int64_t count) {
    uint64_t value = 0;
    while (count > 0) {
        int64_t left = 8 - bit % 8, n = std::min(left, count);
        value = value << n | (data[bit / 8] >> (left - n) & ((1 << n) - 1));
        bit += n;
        count -= n;
    }
    return int64_t(value);
}

static void writeBits(uint8_t* data, int64_t bit, int64_t value, int64_t count) {
    while (count > 0) {
        int64_t left = 8 - bit % 8, n = std::min(left, count);
        int mask = ((1 << n) - 1) << (left - n);
        count -= n;
        int part = int(uint8_t(value >> count)) << (left - n);
        data[bit / 8] = uint8_t((data[bit / 8] & ~mask) | (part & mask));
        bit += n;
    }
}

// These two write up to a byte boundary, then whole bytes, then the rest.
static void copyBits(uint8_t* dest, int64_t destBit, const uint8_t* src, int64_t srcBit, int64_t count) {
    int64_t head = std::min(count, -destBit & 7), tail = (count - head) % 8, bytes = (count - head) / 8;
    writeBits(dest, destBit, readBits(src, srcBit, head), head);
    uint8_t* to = dest + (destBit + head) / 8;
    const uint8_t* from = src + (srcBit + head) / 8;
    if (int64_t shift = (srcBit + head) % 8; shift > 0)
        for (int64_t i = 0; i < bytes; ++i) to[i] = uint8_t(from[i] << shift | from[i + 1] >> (8 - shift));
    else if (bytes > 0) memcpy(to, from, size_t(bytes));
    writeBits(dest, destBit + count - tail, readBits(src, srcBit + count - tail, tail), tail);
}

static void fillBits(uint8_t* data, int64_t bit, uint8_t byte, int64_t count) {
    int64_t head = std::min(count, -bit & 7), tail = (count - head) % 8;
    writeBits(data, bit, byte >> (8 - head), head);
    byte = std::rotl(byte, int(head));
    memset(data + (bit + head) / 8, byte, size_t(count - head) / 8);
    writeBits(data, bit + count - tail, byte >> (8 - tail), tail);
}

// The free bits that a block gets behind its content, and half of them in front: so many that growing costs each bit a
// constant time.
static int64_t slack(int64_t bitLength) { return std::max<int64_t>(1280, bitLength / 8 & ~15); }

struct PbBuffer : pb::Object<PbBuffer, pb___sort_PB_BUFFER> {
    int64_t bitLength = 0;
    int64_t bitFspace = 0;  // free bits in front, always whole bytes
    int64_t bitBspace = 0;
    uint8_t* data = nullptr;
    Ref<PbObj> ref;  // the owner of foreign memory, which is never written

    PbBuffer() {}

    PbBuffer(const PbBuffer& src) : PbBuffer() {
        if (src.bitLength == 0) return;
        makeRoom(0, src.bitLength);
        copyBits(data, bitFspace, src.data, src.bitFspace, src.bitLength);
    }

    ~PbBuffer() {
        if (!ref) pbMemFree(data);
    }

    uint8_t* begin() const { return data + bitFspace / 8; }

    std::strong_ordering operator<=>(const PbBuffer& that) const {
        int64_t shorter = std::min(bitLength, that.bitLength), rest = shorter % 8;
        if (int64_t order = pbMemCompare(begin(), that.begin(), shorter / 8)) return order <=> 0;
        int64_t last = readBits(data, bitFspace + shorter - rest, rest);
        if (int64_t thatLast = readBits(that.data, that.bitFspace + shorter - rest, rest); last != thatLast)
            return last <=> thatLast;
        return bitLength <=> that.bitLength;
    }

    New<PbString> toString() const {
        std::string text = "[";
        auto append = [&text](int64_t byte) {
            if (text.size() > 1) text += ' ';
            text += "0123456789abcdef"[byte / 16];
            text += "0123456789abcdef"[byte % 16];
        };
        std::for_each_n(begin(), bitLength / 8, append);
        if (int64_t rest = bitLength % 8) {
            append(readBits(data, bitFspace + bitLength - rest, rest) << (8 - rest));
            text += '/' + std::to_string(rest);
        }
        return pb::string(text + ']');
    }

    // Room for a content of this length, and the usual free bits behind it.
    static int64_t blockSize(int64_t front, int64_t length) {
        return (front + slack(length)) / 8 + length / 8 + (length % 8 > 0);
    }

    void useBlock(uint8_t* block, int64_t size, int64_t front) {
        data = block;
        bitFspace = front;
        bitBspace = 8 * size - front - bitLength;
        pb___ObjDbgSetAllocationSize(this, size);
    }

    // Moves the content into a new block, with a gap of bitCount bits at bit at.
    void rebuild(int64_t at, int64_t bitCount) {
        int64_t length = bitLength + bitCount, front = slack(length) / 2, size = blockSize(front, length);
        auto* block = static_cast<uint8_t*>(pbMemAlloc(size));
        copyBits(block, front, data, bitFspace, at);
        copyBits(block, front + at + bitCount, data, bitFspace + at, bitLength - at);
        pbMemFree(data);
        bitLength = length;
        useBlock(block, size, front);
    }

    // Opens a gap of bitCount bits, which the caller fills.
    void makeRoom(int64_t at, int64_t bitCount) {
        bool isAligned = at % 8 == 0 && bitCount % 8 == 0;
        int64_t back = std::min(bitCount, bitBspace & ~7), forward = bitCount - back;
        if (data && at == bitLength) {
            if (bitCount > bitBspace) {
                int64_t size = blockSize(bitFspace, bitLength + bitCount);
                useBlock(static_cast<uint8_t*>(pbMemRealloc(data, size)), size, bitFspace);
            }
            bitBspace -= bitCount;
        } else if (at == 0 && isAligned && bitCount <= bitFspace) {
            bitFspace -= bitCount;
        } else if (at > 0 && isAligned && forward <= bitFspace) {
            uint8_t *head = begin(), *tail = head + at / 8;
            memmove(head - forward / 8, head, size_t(at / 8));
            memmove(tail + back / 8, tail, size_t(bitLength - at + 7) / 8);
            bitFspace -= forward;
            bitBspace -= back;
        } else {
            return rebuild(at, bitCount);
        }
        bitLength += bitCount;
    }

    // Gives up bits at both ends, whole bytes at the front.
    void narrow(int64_t front, int64_t back) {
        bitFspace += front;
        bitBspace += back;
        bitLength -= front + back;
        compact();
    }

    void compact() {
        int64_t most = slack(bitLength);
        if (!ref && (bitFspace > most || bitBspace > 2 * most)) rebuild(bitLength, 0);
    }
};

PB_DEFINE_TYPE(PbBuffer, pbBuffer, pb, PB_BUFFER);

static PbBuffer* pb___BufferEmpty;

void pb___BufferStartup() {
    static PbBuffer* const immortal = pb::makeImmortal(pb::make<PbBuffer>());
    pb___BufferEmpty = immortal;
}

void pb___BufferShutdown() { pb::drop(pb___BufferEmpty); }

New<PbBuffer> pbBufferCreate() { return New(pb___BufferEmpty); }

New<PbBuffer> pbBufferCreateFrom(PbBuffer* src) {
    PB_CHECK( src );
    return pb::make<PbBuffer>(*src);
}

static New<PbBuffer> createOver(const uint8_t* bytes, int64_t byteCount, PbObj* ref) {
    PB_CHECK( bytes || !byteCount );
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    buf->data = const_cast<uint8_t*>(bytes);
    buf->bitLength = BYTES(byteCount);
    buf->ref = ref;
    if (!ref) pb___ObjDbgSetAllocationSize(pbBufferObj(buf), byteCount);
    return buf;
}

New<PbBuffer> pbBufferCreateFromBytesUse(uint8_t* bytes, int64_t byteCount) {
    return createOver(bytes, byteCount, nullptr);
}

New<PbBuffer> pbBufferCreateFromBytesUseWithRef(const uint8_t* bytes, int64_t byteCount, PbObj* ref) {
    PB_CHECK( ref );
    return createOver(bytes, byteCount, ref);
}

New<PbBuffer> pbBufferCreateFromBytesCopy(const uint8_t* bytes, int64_t byteCount) {
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    pbBufferAppendBytes(&buf, bytes, byteCount);
    return buf;
}

New<PbBuffer> pbBufferCreateFromByte(int byte) {
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    pbBufferAppendByte(&buf, byte);
    return buf;
}

New<PbBuffer> pbBufferCreateFromBits(int64_t value, int64_t bitCount) {
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    pbBufferAppendBits(&buf, value, bitCount);
    return buf;
}

int64_t pbBufferBitLength(PbBuffer* buf) {
    PB_CHECK( buf );
    return buf->bitLength;
}

int64_t pbBufferLength(PbBuffer* buf) { return pbBufferBitLength(buf) / 8; }

int pbBufferBitIsAligned(PbBuffer* buf) { return pbBufferBitLength(buf) % 8 == 0; }

int64_t pbBufferBitSpace(PbBuffer* buf) { return PB_INT_MAX - pbBufferBitLength(buf); }

int64_t pbBufferSpace(PbBuffer* buf) { return pbBufferBitSpace(buf) / 8; }

const uint8_t* pbBufferBacking(PbBuffer* buf) {
    PB_CHECK( buf );
    return buf->begin();
}

const uint8_t* pbBufferBitBacking(PbBuffer* buf) { return pbBufferBacking(buf); }

// Reading
static void checkRange(PbBuffer* buf, int64_t bitIdx, int64_t bitCount) {
    PB_CHECK( buf );
    PB_CHECK( PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( bitIdx ) );
    PB_CHECK( PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( bitCount ) );
    PB_CHECK( PB___INT_UNSIGNED_ADD_OK( bitIdx, bitCount ) );
    PB_CHECK( bitIdx + bitCount <= buf->bitLength );
}

New<PbBuffer> pbBufferBitRead(PbBuffer* buf, int64_t bitIdx, int64_t bitCount) {
    checkRange(buf, bitIdx, bitCount);
    Ref<PbBuffer> result = pb::make<PbBuffer>();
    pbBufferBitAppendInner(&result, buf, bitIdx, bitCount);
    return result;
}

int64_t pbBufferBitReadBits(PbBuffer* buf, int64_t bitIdx, int64_t bitCount) {
    checkRange(buf, bitIdx, bitCount);
    PB_CHECK( bitCount <= PB_INT_BITS );
    return readBits(buf->data, buf->bitFspace + bitIdx, bitCount);
}

uint8_t pbBufferBitReadByte(PbBuffer* buf, int64_t bitIdx) { return uint8_t(pbBufferBitReadBits(buf, bitIdx, 8)); }

void pbBufferBitReadBytes(PbBuffer* buf, int64_t bitIdx, uint8_t* bytes, int64_t byteCount) {
    checkRange(buf, bitIdx, BYTES(byteCount));
    PB_CHECK( bytes || !byteCount );
    copyBits(bytes, 0, buf->data, buf->bitFspace + bitIdx, 8 * byteCount);
}

New<PbBuffer> pbBufferRead(PbBuffer* buf, int64_t byteIdx, int64_t byteCount) {
    return pbBufferBitRead(buf, BYTES(byteIdx), BYTES(byteCount));
}

int64_t pbBufferReadBits(PbBuffer* buf, int64_t byteIdx, int64_t bitCount) {
    return pbBufferBitReadBits(buf, BYTES(byteIdx), bitCount);
}

uint8_t pbBufferReadByte(PbBuffer* buf, int64_t byteIdx) { return pbBufferBitReadByte(buf, BYTES(byteIdx)); }

void pbBufferReadBytes(PbBuffer* buf, int64_t byteIdx, uint8_t* bytes, int64_t byteCount) {
    pbBufferBitReadBytes(buf, BYTES(byteIdx), bytes, byteCount);
}

// Editing. Data goes over the bits at an index, or between them. One function for each kind of data finds its length,
// and says how to write it into the memory at a bit.
enum Way { over, between };

static int64_t lengthOf(PbBuffer** buf) {
    PB_CHECK( buf );
    PB_CHECK( *buf );
    return (*buf)->bitLength;
}

static PbBuffer& editContent(PbBuffer** buf) {
    if ((*buf)->ref) pb::release(std::exchange(*buf, pbBufferCreateFrom(*buf).obj));
    return PB_EDIT( buf );
}

static void place(Way way, PbBuffer** buf, int64_t bitIdx, int64_t bitCount, auto write) {
    int64_t atBit = bitIdx;
    lengthOf(buf);
    if (way == over) {
        PB_CHECK( PB___INT_UNSIGNED_ADD_OK( bitIdx, bitCount ) );
        PB_CHECK( bitIdx + bitCount <= (*buf)->bitLength );
    } else {
        PB_CHECK( atBit <= (*buf)->bitLength );
        PB_CHECK( PB___INT_UNSIGNED_ADD_OK( (*buf)->bitLength, bitCount ) );
    }
    if (bitCount == 0) return;
    PbBuffer& self = editContent(buf);
    if (way == between) self.makeRoom(bitIdx, bitCount);
    write(self.data, self.bitFspace + bitIdx);
}

static void checkSource(PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    PB_CHECK( src );
    PB_CHECK( PB___INT_UNSIGNED_ADD_OK( bitOffset, bitCount ) );
    PB_CHECK( bitOffset + bitCount <= src->bitLength );
}

static void putInner(Way way, PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    checkSource(src, bitOffset, bitCount);
    Ref<PbBuffer> held = src;  // which may be *buf itself: then that is left as it was, and copied
    place(way, buf, bitIdx, bitCount,
          [=](uint8_t* data, int64_t bit) { copyBits(data, bit, src->data, src->bitFspace + bitOffset, bitCount); });
}

static void putOuter(Way way, PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    checkSource(src, bitOffset, bitCount);
    Ref<PbBuffer> held = src;
    int64_t behind = bitOffset + bitCount;
    place(way, buf, bitIdx, src->bitLength - bitCount, [=](uint8_t* data, int64_t bit) {
        copyBits(data, bit, src->data, src->bitFspace, bitOffset);
        copyBits(data, bit + bitOffset, src->data, src->bitFspace + behind, src->bitLength - behind);
    });
}

static void putLeading(Way way, PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    putInner(way, buf, bitIdx, src, 0, bitCount);
}

static void putTrailing(Way way, PbBuffer** buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    PB_CHECK( src );
    PB_CHECK( bitCount <= src->bitLength );
    putInner(way, buf, bitIdx, src, src->bitLength - bitCount, bitCount);
}

static void put(Way way, PbBuffer** buf, int64_t bitIdx, PbBuffer* src) {
    PB_CHECK( src );
    putInner(way, buf, bitIdx, src, 0, src->bitLength);
}

static void putBits(Way way, PbBuffer** buf, int64_t bitIdx, int64_t value, int64_t bitCount) {
    PB_CHECK( PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( bitCount ) );
    PB_CHECK( bitCount <= PB_INT_BITS );
    place(way, buf, bitIdx, bitCount, [=](uint8_t* data, int64_t bit) { writeBits(data, bit, value, bitCount); });
}

static void putByte(Way way, PbBuffer** buf, int64_t bitIdx, int byte) { putBits(way, buf, bitIdx, byte, 8); }

static void putBytes(Way way, PbBuffer** buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( bytes || byteCount == 0 );
    int64_t bitCount = BYTES(byteCount);
    place(way, buf, bitIdx, bitCount, [=](uint8_t* data, int64_t bit) { copyBits(data, bit, bytes, 0, bitCount); });
}

static void putRun(Way way, PbBuffer** buf, int64_t bitIdx, int byte, int64_t bitCount) {
    place(way, buf, bitIdx, bitCount,
          [=](uint8_t* data, int64_t bit) { fillBits(data, bit, uint8_t(byte), bitCount); });
}

static void putByteRun(Way way, PbBuffer** buf, int64_t bitIdx, int byte, int64_t byteCount) {
    putRun(way, buf, bitIdx, byte, BYTES(byteCount));
}

static void putZero(Way way, PbBuffer** buf, int64_t bitIdx, int64_t bitCount) {
    putRun(way, buf, bitIdx, 0, bitCount);
}

static void putOne(Way way, PbBuffer** buf, int64_t bitIdx, int64_t bitCount) {
    putRun(way, buf, bitIdx, 0xFF, bitCount);
}

// The exported functions of each kind of data: its parameters, then the arguments.
#define LIST(...) __VA_ARGS__
#define EDITS(Family, idx, UNITS, Kind, parameters, ...)                                                               \
    void pbBuffer##Family##Write##Kind(PbBuffer** buf, int64_t idx, LIST parameters) {                                 \
        put##Kind(over, buf, UNITS(idx), __VA_ARGS__);                                                                 \
    }                                                                                                                  \
    void pbBuffer##Family##Insert##Kind(PbBuffer** buf, int64_t idx, LIST parameters) {                                \
        put##Kind(between, buf, UNITS(idx), __VA_ARGS__);                                                              \
    }                                                                                                                  \
    void pbBuffer##Family##Prepend##Kind(PbBuffer** buf, LIST parameters) { put##Kind(between, buf, 0, __VA_ARGS__); } \
    void pbBuffer##Family##Append##Kind(PbBuffer** buf, LIST parameters) {                                             \
        put##Kind(between, buf, lengthOf(buf), __VA_ARGS__);                                                           \
    }
#define IN_BYTES(...) EDITS(, byteIdx, BYTES, __VA_ARGS__)
#define IN_BITS(...) EDITS(Bit, bitIdx, BITS, __VA_ARGS__)
#define IN_BOTH(...) IN_BYTES(__VA_ARGS__) IN_BITS(__VA_ARGS__)

// clang-format off
IN_BOTH (,         (PbBuffer* src), src)
IN_BYTES(Leading,  (PbBuffer* src, int64_t byteCount), src, BYTES(byteCount))
IN_BITS (Leading,  (PbBuffer* src, int64_t bitCount), src, BITS(bitCount))
IN_BYTES(Trailing, (PbBuffer* src, int64_t byteCount), src, BYTES(byteCount))
IN_BITS (Trailing, (PbBuffer* src, int64_t bitCount), src, BITS(bitCount))
IN_BYTES(Inner,    (PbBuffer* src, int64_t byteOffset, int64_t byteCount), src, BYTES(byteOffset), BYTES(byteCount))
IN_BITS (Inner,    (PbBuffer* src, int64_t bitOffset, int64_t bitCount), src, BITS(bitOffset), BITS(bitCount))
IN_BYTES(Outer,    (PbBuffer* src, int64_t byteOffset, int64_t byteCount), src, BYTES(byteOffset), BYTES(byteCount))
IN_BITS (Outer,    (PbBuffer* src, int64_t bitOffset, int64_t bitCount), src, BITS(bitOffset), BITS(bitCount))
IN_BOTH (Bits,     (int64_t value, int64_t bitCount), value, bitCount)
IN_BOTH (Byte,     (int byte), byte)
IN_BOTH (ByteRun,  (int byte, int64_t byteCount), byte, byteCount)
IN_BOTH (Bytes,    (const uint8_t* bytes, int64_t byteCount), bytes, byteCount)
IN_BYTES(Zero,     (int64_t byteCount), BYTES(byteCount))
IN_BITS (Zero,     (int64_t bitCount), BITS(bitCount))
IN_BYTES(One,      (int64_t byteCount), BYTES(byteCount))
IN_BITS (One,      (int64_t bitCount), BITS(bitCount))

// clang-format on

void pbBufferBitInsertAlignment(PbBuffer** buf, int64_t bitIdx) {
    putZero(between, buf, BITS(bitIdx), -lengthOf(buf) & 7);
}

void pbBufferBitPrependAlignment(PbBuffer** buf) { pbBufferBitInsertAlignment(buf, 0); }

void pbBufferBitAppendAlignment(PbBuffer** buf) { pbBufferBitInsertAlignment(buf, lengthOf(buf)); }

void pbBufferInsertAlignment(PbBuffer** buf, int64_t byteIdx) { pbBufferBitInsertAlignment(buf, BYTES(byteIdx)); }

void pbBufferPrependAlignment(PbBuffer** buf) { pbBufferBitPrependAlignment(buf); }

void pbBufferAppendAlignment(PbBuffer** buf) { pbBufferBitAppendAlignment(buf); }

// Removing
static void checkOwnRange(PbBuffer** buf, int64_t bitOffset, int64_t bitCount) {
    lengthOf(buf);
    PB_CHECK( PB___INT_UNSIGNED_ADD_OK( bitOffset, bitCount ) );
    PB_CHECK( bitOffset + bitCount <= (*buf)->bitLength );
}

void pbBufferClear(PbBuffer** buf) {
    lengthOf(buf);
    pb::release(std::exchange(*buf, pb___BufferEmpty));
}

void pbBufferBitDelInner(PbBuffer** buf, int64_t bitOffset, int64_t bitCount) {
    checkOwnRange(buf, BITS(bitOffset), BITS(bitCount));
    int64_t length = (*buf)->bitLength, behind = bitOffset + bitCount;
    if (bitCount == 0) return;
    if (bitCount == length) return pbBufferClear(buf);
    if (behind == length) return PB_EDIT( buf ).narrow(0, bitCount);
    if (bitOffset == 0 && bitCount % 8 == 0) return PB_EDIT( buf ).narrow(bitCount, 0);
    if (bitOffset % 8 == 0 && bitCount % 8 == 0) {
        PbBuffer& self = editContent(buf);
        memmove(self.begin() + bitOffset / 8, self.begin() + behind / 8, size_t(length - behind + 7) / 8);
        return self.narrow(0, bitCount);
    }
    Ref<PbBuffer> rest = pb::make<PbBuffer>();
    pbBufferBitAppendOuter(&rest, *buf, bitOffset, bitCount);
    std::swap(*buf, *&rest);
}

void pbBufferBitDelOuter(PbBuffer** buf, int64_t bitOffset, int64_t bitCount) {
    checkOwnRange(buf, BITS(bitOffset), BITS(bitCount));
    int64_t length = (*buf)->bitLength;
    if (bitCount == length) return;
    if (bitCount == 0) return pbBufferClear(buf);
    if (bitOffset % 8 == 0) return PB_EDIT( buf ).narrow(bitOffset, length - bitOffset - bitCount);
    Ref<PbBuffer> kept = pbBufferBitRead(*buf, bitOffset, bitCount);
    std::swap(*buf, *&kept);
}

void pbBufferBitDelLeading(PbBuffer** buf, int64_t bitCount) { pbBufferBitDelInner(buf, 0, bitCount); }

void pbBufferBitDelTrailing(PbBuffer** buf, int64_t bitCount) {
    lengthOf(buf);
    PB_CHECK( bitCount <= (*buf)->bitLength );
    pbBufferBitDelInner(buf, (*buf)->bitLength - bitCount, bitCount);
}

void pbBufferDelInner(PbBuffer** buf, int64_t byteOffset, int64_t byteCount) {
    pbBufferBitDelInner(buf, BYTES(byteOffset), BYTES(byteCount));
}

void pbBufferDelOuter(PbBuffer** buf, int64_t byteOffset, int64_t byteCount) {
    pbBufferBitDelOuter(buf, BYTES(byteOffset), BYTES(byteCount));
}

void pbBufferDelLeading(PbBuffer** buf, int64_t byteCount) { pbBufferBitDelLeading(buf, BYTES(byteCount)); }

void pbBufferDelTrailing(PbBuffer** buf, int64_t byteCount) { pbBufferBitDelTrailing(buf, BYTES(byteCount)); }
