/*
 * Keeps a sequence of bits, whose length need not be a multiple of 8, in one block of memory with
 * free room on both sides. The public functions check their numbers and turn bytes into bits, then
 * call a put function, which passes place() the length and a writer; place() checks the range,
 * gets a buffer that may be changed, opens a gap when inserting, and runs the writer. Removing
 * mostly moves the borders of the content. Buffers are shared until they are changed, so a change
 * has to go through PB_EDIT or editContent. pb___BufferStartup must run before pbBufferCreate and
 * pbBufferClear, which hand out the shared empty buffer.
 */
#include "pb/base/value/pb_buffer.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <string>
#include "pb/base/text/pb_string.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_pointer.h"

// Indexes, offsets and counts are checked and turned into bits here. Each kind has a function of its own, because the
// abort report names the parameter.
constexpr int64_t maxBytes = PB_INT_MAX / 8;

// The upper limit is tested before the multiplication, so that the product cannot overflow. Byte 3
// becomes bit 24.
static int64_t indexInBits(int64_t byteIdx) {
    PB_CHECK_AS("PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( byteIdx )", byteIdx >= 0);
    PB_CHECK_AS("BYTES_TO_BITS_OK( byteIdx )", byteIdx <= maxBytes);
    return 8 * byteIdx;
}

static int64_t offsetInBits(int64_t byteOffset) {
    PB_CHECK_AS("PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( byteOffset )", byteOffset >= 0);
    PB_CHECK_AS("BYTES_TO_BITS_OK( byteOffset )", byteOffset <= maxBytes);
    return 8 * byteOffset;
}

static int64_t countInBits(int64_t byteCount) {
    PB_CHECK_AS("PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( byteCount )", byteCount >= 0);
    PB_CHECK_AS("BYTES_TO_BITS_OK( byteCount )", byteCount <= maxBytes);
    return 8 * byteCount;
}

// Tests the lower limit alone. Whether the index lies inside the buffer is tested later, in
// place() or checkRange, where the length is known.
static int64_t checkedIndex(int64_t bitIdx) {
    PB_CHECK_AS("PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( bitIdx )", bitIdx >= 0);
    return bitIdx;
}

// The upper limit follows in checkSource or checkOwnRange, together with the count.
static int64_t checkedOffset(int64_t bitOffset) {
    PB_CHECK_AS("PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( bitOffset )", bitOffset >= 0);
    return bitOffset;
}

static int64_t checkedCount(int64_t bitCount) {
    PB_CHECK_AS("PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK( bitCount )", bitCount >= 0);
    return bitCount;
}

// How many bits there are from this one to the next byte boundary: 0 to 7.
static int64_t bitsToBoundary(int64_t bit) { return -bit & 7; }

// These two move a number of up to 64 bits from or to memory, in which bit 0 is the highest bit of byte 0.
static int64_t readBits(const uint8_t* data, int64_t bit, int64_t count) {
    // Takes the bits piece by piece, at most up to the end of the current byte. Reading 4 bits at
    // bit 6 of the bytes 03 80 takes 2 bits from the first byte (3) and 2 from the second (2), and
    // gives 3 << 2 | 2 = 14. A count of 0 touches no memory, so data may then be null. Fewer than
    // 64 bits are not sign-extended: eight set bits give 255.
    uint64_t value = 0;
    while (count > 0) {
        int64_t left = 8 - bit % 8;
        int64_t n = std::min(left, count);
        value = value << n | (data[bit / 8] >> (left - n) & ((1 << n) - 1));
        bit += n;
        count -= n;
    }
    return int64_t(value);
}

static void writeBits(uint8_t* data, int64_t bit, int64_t value, int64_t count) {
    // The reverse of readBits: the lowest "count" bits of the value are stored, the highest of
    // them first, and higher bits are ignored. Writing 14 with 4 bits at bit 6 puts 3 into the end
    // of the first byte and 2 into the top of the second.
    while (count > 0) {
        int64_t left = 8 - bit % 8;
        int64_t n = std::min(left, count);
        // Covers the n bits to change within this byte. The bits around them may be content next
        // to the range and must survive.
        int mask = ((1 << n) - 1) << (left - n);
        // Reduced before the shift below, so that the next n bits arrive at the bottom of the
        // shifted value.
        count -= n;
        int part = int(uint8_t(value >> count)) << (left - n);
        data[bit / 8] = uint8_t((data[bit / 8] & ~mask) | (part & mask));
        bit += n;
    }
}

// These two write up to a byte boundary, then whole bytes, then the rest.
static void copyBits(uint8_t* dest, int64_t destBit, const uint8_t* src, int64_t srcBit, int64_t count) {
    // Aligning the destination lets the middle part store whole bytes without masks. With destBit
    // 5, srcBit 2 and count 20, head is 3, leaving 17 bits: 2 bytes and a tail of 1.
    int64_t head = std::min(count, bitsToBoundary(destBit));
    int64_t tail = (count - head) % 8;
    int64_t bytes = (count - head) / 8;
    writeBits(dest, destBit, readBits(src, srcBit, head), head);
    uint8_t* to = dest + (destBit + head) / 8;
    const uint8_t* from = src + (srcBit + head) / 8;
    int64_t shift = (srcBit + head) % 8;
    // The source may still be off a boundary, and then a destination byte is joined from two
    // neighbours. In the example above shift is 5, so a byte takes the low 3 bits of from[i] and
    // the top 5 of from[i + 1]. That last byte does hold bits of the range, because shift is not
    // 0.
    if (shift > 0) {
        for (int64_t i = 0; i < bytes; ++i) to[i] = uint8_t(from[i] << shift | from[i + 1] >> (8 - shift));
    } else if (bytes > 0) {
        // memcpy does not allow the two areas to overlap. The put functions see to that by holding
        // a source that is the buffer itself, so that the change goes to a copy.
        memcpy(to, from, size_t(bytes));
    }
    writeBits(dest, destBit + count - tail, readBits(src, srcBit + count - tail, tail), tail);
}

static void fillBits(uint8_t* data, int64_t bit, uint8_t byte, int64_t count) {
    // The pattern starts with the highest bit of "byte" at the first bit written, wherever that
    // lies within a memory byte.
    int64_t head = std::min(count, bitsToBoundary(bit));
    int64_t tail = (count - head) % 8;
    writeBits(data, bit, byte >> (8 - head), head);
    // Turns the pattern so that it goes on where the head stopped. For A5 and a head of 3, the
    // head gets 101 and the following bytes become 2D, which is the other five bits 00101 and then
    // 101 again.
    byte = std::rotl(byte, int(head));
    memset(data + (bit + head) / 8, byte, size_t(count - head) / 8);
    writeBits(data, bit + count - tail, byte >> (8 - tail), tail);
}

// The number of free bits that a new block gets after its content; it gets half as many in front. The number grows with
// the length, so that appending takes constant time on average. It is a multiple of 16, so both are whole bytes.
static int64_t slack(int64_t bitLength) { return std::max<int64_t>(1280, bitLength / 8 & ~15); }

// A bit sequence in a block laid out as free front, content, free back; the three lengths add up
// to the block size in bits. The content starts on a byte boundary but may end inside a byte,
// whose remaining bits count as free and have no defined value. A buffer without content may have
// no block at all, with data null.
struct PbBuffer : pb::Object<PbBuffer, pb___sort_PB_BUFFER> {
    int64_t bitLength = 0;
    int64_t bitFspace = 0;  // free bits in front, always whole bytes
    int64_t bitBspace = 0;  // free bits after the content
    uint8_t* data = nullptr;
    Ref<PbObj> ref;  // the owner of foreign memory, which is never written

    PbBuffer() {}

    // The copy gets a block of its own even if the source uses foreign memory, because ref stays
    // empty here. It takes over the content but not the free space. An empty source leads to no
    // allocation.
    PbBuffer(const PbBuffer& src) : PbBuffer() {
        if (src.bitLength == 0) return;
        makeRoom(0, src.bitLength);
        copyBits(data, bitFspace, src.data, src.bitFspace, src.bitLength);
    }

    // Foreign memory is left to its owner, which the destructor of ref releases afterwards.
    ~PbBuffer() {
        if (!ref) pbMemFree(data);
    }

    uint8_t* begin() const { return data + bitFspace / 8; }

    // Rounds up, so that a last byte that is partly used is included: 12 bits end after 2 bytes.
    uint8_t* end() const { return begin() + (bitLength + 7) / 8; }

    // Orders like text, bit by bit from the start. For 12 bits against 16, one whole byte is
    // compared, then 4 bits as numbers, and if these agree the shorter buffer comes first. The
    // leftover bits are read with readBits so that undefined bits behind the content have no
    // influence.
    std::strong_ordering operator<=>(const PbBuffer& that) const {
        int64_t shorter = std::min(bitLength, that.bitLength);
        int64_t rest = shorter % 8;
        if (int64_t order = pbMemCompare(begin(), that.begin(), shorter / 8)) return order <=> 0;
        int64_t last = readBits(data, bitFspace + shorter - rest, rest);
        int64_t thatLast = readBits(that.data, that.bitFspace + shorter - rest, rest);
        if (last != thatLast) return last <=> thatLast;
        return bitLength <=> that.bitLength;
    }

    // Writes the bytes in hexadecimal. A partly used last byte is filled up with zeros and
    // followed by its number of bits, so the 12 bits ABC give "[ab c0/4]". An empty buffer gives
    // "[]".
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

    // The bytes of a block for "front" free bits, a content of "length" bits, and the usual free bits after it.
    static int64_t blockSize(int64_t front, int64_t length) {
        // For 640 free bits in front and a content of 12 bits, slack is 1280, which gives 240 + 1
        // + 1 = 242 bytes.
        return (front + slack(length)) / 8 + length / 8 + (length % 8 > 0);
    }

    // Derives the back space from bitLength, so that must already fit the block. With 242 bytes,
    // 640 bits in front and 12 bits of content, 1936 - 640 - 12 = 1284 bits are free behind: the
    // slack and the 4 bits left in the last byte.
    void useBlock(uint8_t* block, int64_t size, int64_t front) {
        data = block;
        bitFspace = front;
        bitBspace = 8 * size - front - bitLength;
        pb___ObjDbgSetAllocationSize(this, size);
    }

    // Moves the content into a new block, leaving a gap of bitCount bits at the index "at".
    void rebuild(int64_t at, int64_t bitCount) {
        // Must not run on foreign memory, since the old block is freed below. The callers make
        // sure of it: editContent copies such a buffer first, and compact skips it. A null data is
        // fine, as both copies then have a length of 0.
        int64_t length = bitLength + bitCount;
        int64_t front = slack(length) / 2;
        int64_t size = blockSize(front, length);
        auto* block = static_cast<uint8_t*>(pbMemAlloc(size));
        // The parts before and behind the gap are copied separately, and the old block is freed
        // after both. Copying by bits lets the gap have a length and place that are not whole
        // bytes.
        copyBits(block, front, data, bitFspace, at);
        copyBits(block, front + at + bitCount, data, bitFspace + at, bitLength - at);
        pbMemFree(data);
        // Set before useBlock, which computes the back space from it.
        bitLength = length;
        useBlock(block, size, front);
    }

    // Opens a gap of bitCount bits, which the caller fills.
    void makeRoom(int64_t at, int64_t bitCount) {
        bool isAligned = at % 8 == 0 && bitCount % 8 == 0;
        // Example: a gap of 16 bits at bit 8 with 12 bits free behind gives back = 8 and forward =
        // 8, so the tail moves one byte back and the head one byte towards the front.
        int64_t back = std::min(bitCount, bitBspace & ~7);  // how far the tail can move, in whole bytes
        int64_t forward = bitCount - back;                  // how far the head must then move
        // Appending moves nothing, so odd bit counts are welcome. Without a block this branch is
        // skipped, and rebuild makes the first one, with free space in front too.
        if (data && at == bitLength) {
            if (bitCount > bitBspace) {
                // Keeps the same front space, because reallocating leaves the content at its old
                // distance from the start of the block.
                int64_t size = blockSize(bitFspace, bitLength + bitCount);
                useBlock(static_cast<uint8_t*>(pbMemRealloc(data, size)), size, bitFspace);
            }
            // When the block was enlarged, useBlock counted the back space with the old length.
            // Taking off the gap here makes it right in both cases.
            bitBspace -= bitCount;
        } else if (at == 0 && isAligned && bitCount <= bitFspace) {
            // Prepending into the free front moves no content. It is limited to whole bytes
            // because bitFspace must stay a multiple of 8.
            bitFspace -= bitCount;
        } else if (at > 0 && isAligned && forward <= bitFspace) {
            uint8_t* head = begin();
            uint8_t* tail = head + at / 8;
            // The two parts move away from each other, so neither overwrites the other. Each may
            // overlap its own old place, hence memmove.
            memmove(head - forward / 8, head, size_t(at / 8));
            // The byte count is rounded up to take along a last byte that is partly used.
            memmove(tail + back / 8, tail, size_t(bitLength - at + 7) / 8);
            bitFspace -= forward;
            bitBspace -= back;
        } else {
            rebuild(at, bitCount);
            // rebuild has already set the new length; adding bitCount below would count the gap
            // twice.
            return;
        }
        bitLength += bitCount;
    }

    // Drops bits at both ends. Those at the front must be whole bytes.
    void narrow(int64_t front, int64_t back) {
        // Moves the borders without touching the content, so it also suits foreign memory.
        bitFspace += front;
        bitBspace += back;
        bitLength -= front + back;
        compact();
    }

    void compact() {
        // The limits are about twice what rebuild leaves on either side, so a fresh block does not
        // have to be rebuilt again after a small removal. For a short content they are 1280 bits
        // in front and 2560 behind. Foreign memory is left as it is, because it cannot be
        // reallocated.
        int64_t most = slack(bitLength);
        if (!ref && (bitFspace > most || bitBspace > 2 * most)) rebuild(bitLength, 0);
    }
};

PB_DEFINE_TYPE(PbBuffer, pbBuffer, pb, PB_BUFFER);

static PbBuffer* emptyBuffer;

void pb___BufferStartup() {
    // Made on the first call alone; a startup after a shutdown uses the same object again.
    static PbBuffer* const immortal = pb::makeImmortal(pb::make<PbBuffer>());
    emptyBuffer = immortal;
}

void pb___BufferShutdown() { pb::drop(emptyBuffer); }

// Needs no allocation. The callers share one object, so it must not be changed in place.
New<PbBuffer> pbBufferCreate() { return New(emptyBuffer); }

New<PbBuffer> pbBufferCreateFrom(PbBuffer* src) {
    PB_CHECK( src );
    return pb::make<PbBuffer>(*src);
}

// Wraps existing memory without copying it. With a ref the memory stays foreign, and editContent
// copies it before a write, which makes the const_cast harmless. Without one the buffer takes the
// block over, and may enlarge and free it. There is no free space at first, so the first insertion
// needs another block.
static New<PbBuffer> createOver(const uint8_t* bytes, int64_t byteCount, PbObj* ref) {
    PB_CHECK( bytes || !byteCount );
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    buf->data = const_cast<uint8_t*>(bytes);
    buf->bitLength = countInBits(byteCount);
    buf->ref = ref;
    if (!ref) pb___ObjDbgSetAllocationSize(pbBufferObj(buf), byteCount);
    return buf;
}

// The block passes to the buffer, which frees it with pbMemFree. It must therefore come from the
// matching allocator, and the caller must not free it.
New<PbBuffer> pbBufferCreateFromBytesUse(uint8_t* bytes, int64_t byteCount) {
    return createOver(bytes, byteCount, nullptr);
}

New<PbBuffer> pbBufferCreateFromBytesUseWithRef(const uint8_t* bytes, int64_t byteCount, PbObj* ref) {
    // A null ref would make createOver treat the memory as the buffer's own, and the destructor
    // would free it.
    PB_CHECK( ref );
    return createOver(bytes, byteCount, ref);
}

New<PbBuffer> pbBufferCreateFromBytesCopy(const uint8_t* bytes, int64_t byteCount) {
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    // The append function does the checks, so null bytes are accepted with a count of 0, and the
    // result is then empty without a block.
    pbBufferAppendBytes(&buf, bytes, byteCount);
    return buf;
}

New<PbBuffer> pbBufferCreateFromByte(int byte) {
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    pbBufferAppendByte(&buf, byte);
    return buf;
}

// Takes the lowest bitCount bits, the highest of them first: the value 5 with 3 bits gives 101.
New<PbBuffer> pbBufferCreateFromBits(int64_t value, int64_t bitCount) {
    Ref<PbBuffer> buf = pb::make<PbBuffer>();
    pbBufferAppendBits(&buf, value, bitCount);
    return buf;
}

int64_t pbBufferBitLength(PbBuffer* buf) {
    PB_CHECK( buf );
    return buf->bitLength;
}

// Rounds down: a buffer of 12 bits has a length of 1 byte here.
int64_t pbBufferLength(PbBuffer* buf) { return pbBufferBitLength(buf) / 8; }

int pbBufferBitIsAligned(PbBuffer* buf) { return pbBufferBitLength(buf) % 8 == 0; }

// How many more bits can be added before the length passes PB_INT_MAX, which is the limit that
// place() enforces for insertions.
int64_t pbBufferBitSpace(PbBuffer* buf) { return PB_INT_MAX - pbBufferBitLength(buf); }

int64_t pbBufferSpace(PbBuffer* buf) { return pbBufferBitSpace(buf) / 8; }

// Points past the free space in front. The pointer holds until the buffer is changed or released,
// since both can move or free the block. It is null for a buffer that has no block.
const uint8_t* pbBufferBacking(PbBuffer* buf) {
    PB_CHECK( buf );
    return buf->begin();
}

const uint8_t* pbBufferBitBacking(PbBuffer* buf) { return pbBufferBacking(buf); }

// Reading
static void checkRange(PbBuffer* buf, int64_t bitIdx, int64_t bitCount) {
    PB_CHECK( buf );
    checkedIndex(bitIdx);
    checkedCount(bitCount);
    // Tested before the sum is used in the next line. An empty range right at the end of the
    // content is accepted.
    PB_CHECK_AS("PB___INT_UNSIGNED_ADD_OK( bitIdx, bitCount )", PB_INT_ADD_OK(bitIdx, bitCount));
    PB_CHECK( bitIdx + bitCount <= buf->bitLength );
}

// The copy starts on a byte boundary of its own, also when bitIdx lies inside a byte.
New<PbBuffer> pbBufferBitRead(PbBuffer* buf, int64_t bitIdx, int64_t bitCount) {
    checkRange(buf, bitIdx, bitCount);
    Ref<PbBuffer> result = pb::make<PbBuffer>();
    pbBufferBitAppendInner(&result, buf, bitIdx, bitCount);
    return result;
}

int64_t pbBufferBitReadBits(PbBuffer* buf, int64_t bitIdx, int64_t bitCount) {
    checkRange(buf, bitIdx, bitCount);
    // The bits are gathered in one 64-bit number, where more would push out the first ones.
    PB_CHECK( bitCount <= PB_INT_BITS );
    return readBits(buf->data, buf->bitFspace + bitIdx, bitCount);
}

uint8_t pbBufferBitReadByte(PbBuffer* buf, int64_t bitIdx) { return uint8_t(pbBufferBitReadBits(buf, bitIdx, 8)); }

void pbBufferBitReadBytes(PbBuffer* buf, int64_t bitIdx, uint8_t* bytes, int64_t byteCount) {
    checkRange(buf, bitIdx, countInBits(byteCount));
    // Null is accepted as the target when there is nothing to copy.
    PB_CHECK( bytes || !byteCount );
    copyBits(bytes, 0, buf->data, buf->bitFspace + bitIdx, 8 * byteCount);
}

New<PbBuffer> pbBufferRead(PbBuffer* buf, int64_t byteIdx, int64_t byteCount) {
    return pbBufferBitRead(buf, indexInBits(byteIdx), countInBits(byteCount));
}

// The index counts bytes but the count is in bits: byteIdx 2 and bitCount 4 read bits 16 to 19.
int64_t pbBufferReadBits(PbBuffer* buf, int64_t byteIdx, int64_t bitCount) {
    return pbBufferBitReadBits(buf, indexInBits(byteIdx), bitCount);
}

uint8_t pbBufferReadByte(PbBuffer* buf, int64_t byteIdx) { return pbBufferBitReadByte(buf, indexInBits(byteIdx)); }

void pbBufferReadBytes(PbBuffer* buf, int64_t byteIdx, uint8_t* bytes, int64_t byteCount) {
    pbBufferBitReadBytes(buf, indexInBits(byteIdx), bytes, byteCount);
}

// Writing and inserting. For each kind of data, a put function works out its length and tells place() how to write it.
enum Way { overwriting, inserting };

static void checkBuffer(Ref<PbBuffer>* buf) {
    PB_CHECK( buf );
    PB_CHECK( *buf );
}

// Gives the append functions their index. It checks the buffer first, since it reads from it
// before place() makes its own check.
static int64_t lengthOf(Ref<PbBuffer>* buf) {
    checkBuffer(buf);
    return (*buf)->bitLength;
}

// Like PB_EDIT, but also copies a buffer whose memory belongs to another object.
static PbBuffer& editContent(Ref<PbBuffer>* buf) {
    // The copy has no ref, so whatever follows works on memory that the buffer owns.
    if ((*buf)->ref) *buf = pbBufferCreateFrom(*buf);
    return PB_EDIT( buf );
}

// Overwriting must stay inside the content, whereas inserting may start at its end and makes it
// longer. With 16 bits of content, 16 bits at bit 8 end the process when overwriting, but give a
// length of 32 when inserting.
static void place(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount, auto write) {
    checkBuffer(buf);
    if (way == overwriting) {
        PB_CHECK_AS("PB___INT_UNSIGNED_ADD_OK( bitIdx, bitCount )", PB_INT_ADD_OK(bitIdx, bitCount));
        PB_CHECK( bitIdx + bitCount <= (*buf)->bitLength );
    } else {
        PB_CHECK_AS("atBit <= (*buf)->bitLength", bitIdx <= (*buf)->bitLength);
        PB_CHECK_AS("PB___INT_UNSIGNED_ADD_OK( (*buf)->bitLength, bitCount )",
                    PB_INT_ADD_OK((*buf)->bitLength, bitCount));
    }
    // Comes after the checks, so a bad index is reported even for an empty write, and before the
    // edit, so that a shared buffer is not copied for nothing.
    if (bitCount == 0) return;
    PbBuffer& self = editContent(buf);
    if (way == inserting) self.makeRoom(bitIdx, bitCount);
    // Both values are read after makeRoom, which may have changed the block and the space in
    // front. The writer gets a position counted from the start of the block.
    write(self.data, self.bitFspace + bitIdx);
}

static void checkSource(PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    PB_CHECK( src );
    PB_CHECK_AS("PB___INT_UNSIGNED_ADD_OK( bitOffset, bitCount )", PB_INT_ADD_OK(bitOffset, bitCount));
    // A source range that goes past the end is refused, not shortened.
    PB_CHECK( bitOffset + bitCount <= src->bitLength );
}

static void putInner(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    checkSource(src, bitOffset, bitCount);
    Ref<PbBuffer> held = src;  // if src is *buf itself, this makes the change go to a copy
    // The lambda captures src as a plain pointer. It stays valid because "held" lives until
    // place() has returned, even if *buf lets go of the same object.
    place(way, buf, bitIdx, bitCount,
          [=](uint8_t* data, int64_t bit) { copyBits(data, bit, src->data, src->bitFspace + bitOffset, bitCount); });
}

// Puts what lies outside the given range. From a source of 32 bits with offset 8 and count 16,
// bits 0 to 7 and 24 to 31 are written next to each other, 16 bits in total.
static void putOuter(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    checkSource(src, bitOffset, bitCount);
    // Has the same purpose as in putInner: writing a buffer into itself then reads from the
    // unchanged object.
    Ref<PbBuffer> held = src;
    int64_t behind = bitOffset + bitCount;
    place(way, buf, bitIdx, src->bitLength - bitCount, [=](uint8_t* data, int64_t bit) {
        copyBits(data, bit, src->data, src->bitFspace, bitOffset);
        copyBits(data, bit + bitOffset, src->data, src->bitFspace + behind, src->bitLength - behind);
    });
}

static void putLeading(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    putInner(way, buf, bitIdx, src, 0, bitCount);
}

static void putTrailing(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    PB_CHECK( src );
    // Must be tested before the offset is computed. With 8 bits in src and a count of 16 the
    // offset would be -8, and the sum of 8 would pass checkSource.
    PB_CHECK( bitCount <= src->bitLength );
    putInner(way, buf, bitIdx, src, src->bitLength - bitCount, bitCount);
}

static void put(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src) {
    PB_CHECK( src );
    putInner(way, buf, bitIdx, src, 0, src->bitLength);
}

// Checks the count itself, because the public functions for bits pass it on unchecked.
static void putBits(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int64_t value, int64_t bitCount) {
    checkedCount(bitCount);
    PB_CHECK( bitCount <= PB_INT_BITS );
    place(way, buf, bitIdx, bitCount, [=](uint8_t* data, int64_t bit) { writeBits(data, bit, value, bitCount); });
}

// The lowest 8 bits count: 0x1FF is written as FF.
static void putByte(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int byte) { putBits(way, buf, bitIdx, byte, 8); }

static void putBytes(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( bytes || byteCount == 0 );
    int64_t bitCount = countInBits(byteCount);
    checkBuffer(buf);
    Ref<PbBuffer> held;
    // The bytes may lie in the buffer's own block, for instance when they come from
    // pbBufferBacking. A second reference makes the change go to a copy, so the bytes are not
    // moved or freed while they are read.
    if (pb::pointsInto(bytes, (*buf)->begin(), (*buf)->end())) held = *buf;
    place(way, buf, bitIdx, bitCount, [=](uint8_t* data, int64_t bit) { copyBits(data, bit, bytes, 0, bitCount); });
}

// The count is in bits, so the last repetition of the byte may be cut off.
static void putRun(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int byte, int64_t bitCount) {
    place(way, buf, bitIdx, bitCount,
          [=](uint8_t* data, int64_t bit) { fillBits(data, bit, uint8_t(byte), bitCount); });
}

static void putByteRun(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int byte, int64_t byteCount) {
    putRun(way, buf, bitIdx, byte, countInBits(byteCount));
}

static void putZero(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount) {
    putRun(way, buf, bitIdx, 0, bitCount);
}

static void putOne(Way way, Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount) {
    // Since the byte has no zero bits, the run is correct for lengths that are not whole bytes
    // too.
    putRun(way, buf, bitIdx, 0xFF, bitCount);
}

// Overwriting, counted in bytes
void pbBufferWrite(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src) {
    // The bytes of src must fit behind byteIdx; overwriting does not lengthen the buffer.
    put(overwriting, buf, indexInBits(byteIdx), src);
}

void pbBufferWriteLeading(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount) {
    putLeading(overwriting, buf, indexInBits(byteIdx), src, countInBits(byteCount));
}

void pbBufferWriteTrailing(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount) {
    putTrailing(overwriting, buf, indexInBits(byteIdx), src, countInBits(byteCount));
}

void pbBufferWriteInner(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putInner(overwriting, buf, indexInBits(byteIdx), src, offsetInBits(byteOffset), countInBits(byteCount));
}

// Writes src without the range that byteOffset and byteCount describe; the space needed in *buf is
// the length of src less byteCount.
void pbBufferWriteOuter(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putOuter(overwriting, buf, indexInBits(byteIdx), src, offsetInBits(byteOffset), countInBits(byteCount));
}

// Changes bitCount bits from the start of the byte on; the rest of a byte that is partly covered
// keeps its value.
void pbBufferWriteBits(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t value, int64_t bitCount) {
    putBits(overwriting, buf, indexInBits(byteIdx), value, bitCount);
}

void pbBufferWriteByte(Ref<PbBuffer>* buf, int64_t byteIdx, int byte) {
    putByte(overwriting, buf, indexInBits(byteIdx), byte);
}

void pbBufferWriteByteRun(Ref<PbBuffer>* buf, int64_t byteIdx, int byte, int64_t byteCount) {
    putByteRun(overwriting, buf, indexInBits(byteIdx), byte, byteCount);
}

void pbBufferWriteBytes(Ref<PbBuffer>* buf, int64_t byteIdx, const uint8_t* bytes, int64_t byteCount) {
    putBytes(overwriting, buf, indexInBits(byteIdx), bytes, byteCount);
}

void pbBufferWriteZero(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount) {
    putZero(overwriting, buf, indexInBits(byteIdx), countInBits(byteCount));
}

void pbBufferWriteOne(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount) {
    putOne(overwriting, buf, indexInBits(byteIdx), countInBits(byteCount));
}

// Inserting, counted in bytes
void pbBufferInsert(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src) {
    // An index equal to the length is accepted and appends.
    put(inserting, buf, indexInBits(byteIdx), src);
}

void pbBufferInsertLeading(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount) {
    putLeading(inserting, buf, indexInBits(byteIdx), src, countInBits(byteCount));
}

void pbBufferInsertTrailing(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteCount) {
    putTrailing(inserting, buf, indexInBits(byteIdx), src, countInBits(byteCount));
}

// The range is taken from src, while byteIdx is the place in *buf where the content is parted.
void pbBufferInsertInner(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putInner(inserting, buf, indexInBits(byteIdx), src, offsetInBits(byteOffset), countInBits(byteCount));
}

void pbBufferInsertOuter(Ref<PbBuffer>* buf, int64_t byteIdx, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putOuter(inserting, buf, indexInBits(byteIdx), src, offsetInBits(byteOffset), countInBits(byteCount));
}

// A count that is not a multiple of 8 shifts the content behind it off its byte boundaries, so
// inside the content makeRoom has to rebuild the block.
void pbBufferInsertBits(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t value, int64_t bitCount) {
    putBits(inserting, buf, indexInBits(byteIdx), value, bitCount);
}

void pbBufferInsertByte(Ref<PbBuffer>* buf, int64_t byteIdx, int byte) {
    putByte(inserting, buf, indexInBits(byteIdx), byte);
}

void pbBufferInsertByteRun(Ref<PbBuffer>* buf, int64_t byteIdx, int byte, int64_t byteCount) {
    putByteRun(inserting, buf, indexInBits(byteIdx), byte, byteCount);
}

// The bytes may come from the buffer itself; putBytes then keeps the old block until they are
// copied.
void pbBufferInsertBytes(Ref<PbBuffer>* buf, int64_t byteIdx, const uint8_t* bytes, int64_t byteCount) {
    putBytes(inserting, buf, indexInBits(byteIdx), bytes, byteCount);
}

void pbBufferInsertZero(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount) {
    putZero(inserting, buf, indexInBits(byteIdx), countInBits(byteCount));
}

void pbBufferInsertOne(Ref<PbBuffer>* buf, int64_t byteIdx, int64_t byteCount) {
    putOne(inserting, buf, indexInBits(byteIdx), countInBits(byteCount));
}

// Prepending, counted in bytes
void pbBufferPrepend(Ref<PbBuffer>* buf, PbBuffer* src) { put(inserting, buf, 0, src); }

// Index 0 lies in a buffer of whatever length, so the prepend functions pass it without a check.
void pbBufferPrependLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount) {
    putLeading(inserting, buf, 0, src, countInBits(byteCount));
}

void pbBufferPrependTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount) {
    putTrailing(inserting, buf, 0, src, countInBits(byteCount));
}

void pbBufferPrependInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putInner(inserting, buf, 0, src, offsetInBits(byteOffset), countInBits(byteCount));
}

void pbBufferPrependOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putOuter(inserting, buf, 0, src, offsetInBits(byteOffset), countInBits(byteCount));
}

// With a count that is not a multiple of 8 the free space in front cannot be used, and the content
// is copied into a new block.
void pbBufferPrependBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount) {
    putBits(inserting, buf, 0, value, bitCount);
}

// Costs little while there is free space in front, since no content has to move.
void pbBufferPrependByte(Ref<PbBuffer>* buf, int byte) { putByte(inserting, buf, 0, byte); }

void pbBufferPrependByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount) {
    putByteRun(inserting, buf, 0, byte, byteCount);
}

void pbBufferPrependBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount) {
    putBytes(inserting, buf, 0, bytes, byteCount);
}

void pbBufferPrependZero(Ref<PbBuffer>* buf, int64_t byteCount) { putZero(inserting, buf, 0, countInBits(byteCount)); }

void pbBufferPrependOne(Ref<PbBuffer>* buf, int64_t byteCount) { putOne(inserting, buf, 0, countInBits(byteCount)); }

// Appending, counted in bytes
void pbBufferAppend(Ref<PbBuffer>* buf, PbBuffer* src) { put(inserting, buf, lengthOf(buf), src); }

void pbBufferAppendLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount) {
    putLeading(inserting, buf, lengthOf(buf), src, countInBits(byteCount));
}

void pbBufferAppendTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteCount) {
    putTrailing(inserting, buf, lengthOf(buf), src, countInBits(byteCount));
}

void pbBufferAppendInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putInner(inserting, buf, lengthOf(buf), src, offsetInBits(byteOffset), countInBits(byteCount));
}

void pbBufferAppendOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t byteOffset, int64_t byteCount) {
    putOuter(inserting, buf, lengthOf(buf), src, offsetInBits(byteOffset), countInBits(byteCount));
}

void pbBufferAppendBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount) {
    putBits(inserting, buf, lengthOf(buf), value, bitCount);
}

// The byte goes right behind the last bit. After 12 bits it fills the second byte and the upper
// half of the third's place is left free, as the length becomes 20.
void pbBufferAppendByte(Ref<PbBuffer>* buf, int byte) { putByte(inserting, buf, lengthOf(buf), byte); }

void pbBufferAppendByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount) {
    putByteRun(inserting, buf, lengthOf(buf), byte, byteCount);
}

void pbBufferAppendBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount) {
    putBytes(inserting, buf, lengthOf(buf), bytes, byteCount);
}

// Adds whole zero bytes without completing a partly used last byte; pbBufferAppendAlignment does
// that.
void pbBufferAppendZero(Ref<PbBuffer>* buf, int64_t byteCount) {
    putZero(inserting, buf, lengthOf(buf), countInBits(byteCount));
}

void pbBufferAppendOne(Ref<PbBuffer>* buf, int64_t byteCount) {
    putOne(inserting, buf, lengthOf(buf), countInBits(byteCount));
}

// Overwriting, counted in bits
void pbBufferBitWrite(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src) {
    put(overwriting, buf, checkedIndex(bitIdx), src);
}

void pbBufferBitWriteLeading(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    putLeading(overwriting, buf, checkedIndex(bitIdx), src, checkedCount(bitCount));
}

void pbBufferBitWriteTrailing(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    putTrailing(overwriting, buf, checkedIndex(bitIdx), src, checkedCount(bitCount));
}

void pbBufferBitWriteInner(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putInner(overwriting, buf, checkedIndex(bitIdx), src, checkedOffset(bitOffset), checkedCount(bitCount));
}

void pbBufferBitWriteOuter(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putOuter(overwriting, buf, checkedIndex(bitIdx), src, checkedOffset(bitOffset), checkedCount(bitCount));
}

// Neither end has to lie on a byte boundary: 3 bits at bit 6 change the last two bits of one byte
// and the first of the next.
void pbBufferBitWriteBits(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t value, int64_t bitCount) {
    putBits(overwriting, buf, checkedIndex(bitIdx), value, bitCount);
}

void pbBufferBitWriteByte(Ref<PbBuffer>* buf, int64_t bitIdx, int byte) {
    putByte(overwriting, buf, checkedIndex(bitIdx), byte);
}

// The index is in bits, yet the count is in bytes, as in the other functions here that take bytes.
void pbBufferBitWriteByteRun(Ref<PbBuffer>* buf, int64_t bitIdx, int byte, int64_t byteCount) {
    putByteRun(overwriting, buf, checkedIndex(bitIdx), byte, byteCount);
}

void pbBufferBitWriteBytes(Ref<PbBuffer>* buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount) {
    putBytes(overwriting, buf, checkedIndex(bitIdx), bytes, byteCount);
}

// Clears bits in place; compare pbBufferBitInsertZero, which moves the content behind them.
void pbBufferBitWriteZero(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount) {
    putZero(overwriting, buf, checkedIndex(bitIdx), checkedCount(bitCount));
}

void pbBufferBitWriteOne(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount) {
    putOne(overwriting, buf, checkedIndex(bitIdx), checkedCount(bitCount));
}

// Inserting, counted in bits
void pbBufferBitInsert(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src) {
    put(inserting, buf, checkedIndex(bitIdx), src);
}

void pbBufferBitInsertLeading(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    putLeading(inserting, buf, checkedIndex(bitIdx), src, checkedCount(bitCount));
}

void pbBufferBitInsertTrailing(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitCount) {
    putTrailing(inserting, buf, checkedIndex(bitIdx), src, checkedCount(bitCount));
}

void pbBufferBitInsertInner(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putInner(inserting, buf, checkedIndex(bitIdx), src, checkedOffset(bitOffset), checkedCount(bitCount));
}

// With a bitCount of 0 nothing is left out, and the whole of src is inserted.
void pbBufferBitInsertOuter(Ref<PbBuffer>* buf, int64_t bitIdx, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putOuter(inserting, buf, checkedIndex(bitIdx), src, checkedOffset(bitOffset), checkedCount(bitCount));
}

void pbBufferBitInsertBits(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t value, int64_t bitCount) {
    putBits(inserting, buf, checkedIndex(bitIdx), value, bitCount);
}

// At bit 4 the byte is spread over two memory bytes, and the content from bit 4 on moves to bit
// 12.
void pbBufferBitInsertByte(Ref<PbBuffer>* buf, int64_t bitIdx, int byte) {
    putByte(inserting, buf, checkedIndex(bitIdx), byte);
}

void pbBufferBitInsertByteRun(Ref<PbBuffer>* buf, int64_t bitIdx, int byte, int64_t byteCount) {
    putByteRun(inserting, buf, checkedIndex(bitIdx), byte, byteCount);
}

void pbBufferBitInsertBytes(Ref<PbBuffer>* buf, int64_t bitIdx, const uint8_t* bytes, int64_t byteCount) {
    putBytes(inserting, buf, checkedIndex(bitIdx), bytes, byteCount);
}

// A count of 0 leaves the buffer as it is, but the index must still be valid.
void pbBufferBitInsertZero(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount) {
    putZero(inserting, buf, checkedIndex(bitIdx), checkedCount(bitCount));
}

void pbBufferBitInsertOne(Ref<PbBuffer>* buf, int64_t bitIdx, int64_t bitCount) {
    putOne(inserting, buf, checkedIndex(bitIdx), checkedCount(bitCount));
}

// Prepending, counted in bits
void pbBufferBitPrepend(Ref<PbBuffer>* buf, PbBuffer* src) { put(inserting, buf, 0, src); }

void pbBufferBitPrependLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount) {
    putLeading(inserting, buf, 0, src, checkedCount(bitCount));
}

// The last bitCount bits of src are taken, which may begin inside one of its bytes; copyBits
// shifts them into place.
void pbBufferBitPrependTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount) {
    putTrailing(inserting, buf, 0, src, checkedCount(bitCount));
}

void pbBufferBitPrependInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putInner(inserting, buf, 0, src, checkedOffset(bitOffset), checkedCount(bitCount));
}

void pbBufferBitPrependOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putOuter(inserting, buf, 0, src, checkedOffset(bitOffset), checkedCount(bitCount));
}

void pbBufferBitPrependBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount) {
    putBits(inserting, buf, 0, value, bitCount);
}

void pbBufferBitPrependByte(Ref<PbBuffer>* buf, int byte) { putByte(inserting, buf, 0, byte); }

void pbBufferBitPrependByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount) {
    putByteRun(inserting, buf, 0, byte, byteCount);
}

void pbBufferBitPrependBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount) {
    putBytes(inserting, buf, 0, bytes, byteCount);
}

// Prepending 3 zeros to 101 gives 000101; the old content then starts at bit 3.
void pbBufferBitPrependZero(Ref<PbBuffer>* buf, int64_t bitCount) {
    putZero(inserting, buf, 0, checkedCount(bitCount));
}

void pbBufferBitPrependOne(Ref<PbBuffer>* buf, int64_t bitCount) { putOne(inserting, buf, 0, checkedCount(bitCount)); }

// Appending, counted in bits
void pbBufferBitAppend(Ref<PbBuffer>* buf, PbBuffer* src) { put(inserting, buf, lengthOf(buf), src); }

void pbBufferBitAppendLeading(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount) {
    putLeading(inserting, buf, lengthOf(buf), src, checkedCount(bitCount));
}

void pbBufferBitAppendTrailing(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitCount) {
    putTrailing(inserting, buf, lengthOf(buf), src, checkedCount(bitCount));
}

// pbBufferBitRead builds its result with this function, from a fresh buffer without a block.
void pbBufferBitAppendInner(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putInner(inserting, buf, lengthOf(buf), src, checkedOffset(bitOffset), checkedCount(bitCount));
}

// pbBufferBitDelInner uses this to build a buffer without the removed range.
void pbBufferBitAppendOuter(Ref<PbBuffer>* buf, PbBuffer* src, int64_t bitOffset, int64_t bitCount) {
    putOuter(inserting, buf, lengthOf(buf), src, checkedOffset(bitOffset), checkedCount(bitCount));
}

// Two calls with 4 bits each, first A and then B, make up the byte AB.
void pbBufferBitAppendBits(Ref<PbBuffer>* buf, int64_t value, int64_t bitCount) {
    putBits(inserting, buf, lengthOf(buf), value, bitCount);
}

void pbBufferBitAppendByte(Ref<PbBuffer>* buf, int byte) { putByte(inserting, buf, lengthOf(buf), byte); }

void pbBufferBitAppendByteRun(Ref<PbBuffer>* buf, int byte, int64_t byteCount) {
    putByteRun(inserting, buf, lengthOf(buf), byte, byteCount);
}

void pbBufferBitAppendBytes(Ref<PbBuffer>* buf, const uint8_t* bytes, int64_t byteCount) {
    putBytes(inserting, buf, lengthOf(buf), bytes, byteCount);
}

void pbBufferBitAppendZero(Ref<PbBuffer>* buf, int64_t bitCount) {
    putZero(inserting, buf, lengthOf(buf), checkedCount(bitCount));
}

void pbBufferBitAppendOne(Ref<PbBuffer>* buf, int64_t bitCount) {
    putOne(inserting, buf, lengthOf(buf), checkedCount(bitCount));
}

// Completing the last byte
void pbBufferBitInsertAlignment(Ref<PbBuffer>* buf, int64_t bitIdx) {
    // The number of zeros depends on the total length, not on bitIdx: a buffer of 12 bits gets 4
    // wherever they go, and one of whole bytes gets none.
    putZero(inserting, buf, checkedIndex(bitIdx), bitsToBoundary(lengthOf(buf)));
}

// The zeros come first, so the 12 bits ABC become 0A BC.
void pbBufferBitPrependAlignment(Ref<PbBuffer>* buf) { pbBufferBitInsertAlignment(buf, 0); }

// The zeros come last, so the 12 bits ABC become AB C0.
void pbBufferBitAppendAlignment(Ref<PbBuffer>* buf) { pbBufferBitInsertAlignment(buf, lengthOf(buf)); }

void pbBufferInsertAlignment(Ref<PbBuffer>* buf, int64_t byteIdx) {
    pbBufferBitInsertAlignment(buf, indexInBits(byteIdx));
}

void pbBufferPrependAlignment(Ref<PbBuffer>* buf) { pbBufferBitPrependAlignment(buf); }

void pbBufferAppendAlignment(Ref<PbBuffer>* buf) { pbBufferBitAppendAlignment(buf); }

// Removing
static void checkOwnRange(Ref<PbBuffer>* buf, int64_t bitOffset, int64_t bitCount) {
    checkBuffer(buf);
    // The sum is tested before it is compared with the length, as an overflow would spoil that
    // comparison.
    PB_CHECK_AS("PB___INT_UNSIGNED_ADD_OK( bitOffset, bitCount )", PB_INT_ADD_OK(bitOffset, bitCount));
    PB_CHECK( bitOffset + bitCount <= (*buf)->bitLength );
}

void pbBufferClear(Ref<PbBuffer>* buf) {
    // The buffer is not emptied in place: the reference moves to the shared empty buffer, so other
    // holders of the old one keep their content.
    checkBuffer(buf);
    *buf = emptyBuffer;
}

void pbBufferBitDelInner(Ref<PbBuffer>* buf, int64_t bitOffset, int64_t bitCount) {
    checkOwnRange(buf, checkedOffset(bitOffset), checkedCount(bitCount));
    int64_t length = (*buf)->bitLength;
    int64_t behind = bitOffset + bitCount;
    // Returning here spares a shared buffer from being copied when nothing is removed.
    if (bitCount == 0) return;
    if (bitCount == length) {
        pbBufferClear(buf);
    } else if (behind == length) {
        // At the end an odd number of bits can go, as the back space need not be whole bytes.
        // PB_EDIT suffices because narrow does not write into the content, so foreign memory need
        // not be copied for it.
        PB_EDIT( buf ).narrow(0, bitCount);
    } else if (bitOffset == 0 && bitCount % 8 == 0) {
        // The same at the front, but for whole bytes alone, since the content must start on a byte
        // boundary.
        PB_EDIT( buf ).narrow(bitCount, 0);
    } else if (bitOffset % 8 == 0 && bitCount % 8 == 0) {
        // This case writes into the block, so foreign memory has to be copied first.
        PbBuffer& self = editContent(buf);
        // Closes the gap. With 32 bits, offset 8 and count 8, the two bytes from byte 2 on move to
        // byte 1, and narrow then drops the last 8 bits. Rounding up takes along a last byte that
        // is partly used.
        memmove(self.begin() + bitOffset / 8, self.begin() + behind / 8, size_t(length - behind + 7) / 8);
        self.narrow(0, bitCount);
    } else {
        // What lies behind the range has to be shifted within its bytes, so the remaining content
        // is built in a new buffer. The swap comes last, because *buf is the source until then.
        Ref<PbBuffer> rest = pb::make<PbBuffer>();
        pbBufferBitAppendOuter(&rest, *buf, bitOffset, bitCount);
        std::swap(*buf, rest);
    }
}

// Keeps the given range and removes the rest.
void pbBufferBitDelOuter(Ref<PbBuffer>* buf, int64_t bitOffset, int64_t bitCount) {
    checkOwnRange(buf, checkedOffset(bitOffset), checkedCount(bitCount));
    int64_t length = (*buf)->bitLength;
    // A range as long as the content passes the check above with offset 0 alone, so there is
    // nothing to remove.
    if (bitCount == length) return;
    if (bitCount == 0) {
        pbBufferClear(buf);
    } else if (bitOffset % 8 == 0) {
        // Keeping 20 of 40 bits from offset 8 drops 8 bits in front and 12 behind, without moving
        // the content.
        PB_EDIT( buf ).narrow(bitOffset, length - bitOffset - bitCount);
    } else {
        // An offset inside a byte cannot become the start of the content, so the kept bits are
        // copied to a byte boundary.
        Ref<PbBuffer> kept = pbBufferBitRead(*buf, bitOffset, bitCount);
        std::swap(*buf, kept);
    }
}

void pbBufferBitDelLeading(Ref<PbBuffer>* buf, int64_t bitCount) { pbBufferBitDelInner(buf, 0, bitCount); }

void pbBufferBitDelTrailing(Ref<PbBuffer>* buf, int64_t bitCount) {
    checkBuffer(buf);
    // Tested before the subtraction, which would otherwise give a negative offset.
    PB_CHECK( bitCount <= (*buf)->bitLength );
    pbBufferBitDelInner(buf, (*buf)->bitLength - bitCount, bitCount);
}

// Counts in bytes from the start of the content; a partly used last byte can stay behind the
// removed range and moves up with the rest.
void pbBufferDelInner(Ref<PbBuffer>* buf, int64_t byteOffset, int64_t byteCount) {
    pbBufferBitDelInner(buf, offsetInBits(byteOffset), countInBits(byteCount));
}

void pbBufferDelOuter(Ref<PbBuffer>* buf, int64_t byteOffset, int64_t byteCount) {
    pbBufferBitDelOuter(buf, offsetInBits(byteOffset), countInBits(byteCount));
}

void pbBufferDelLeading(Ref<PbBuffer>* buf, int64_t byteCount) { pbBufferBitDelLeading(buf, countInBits(byteCount)); }

// Removes the last 8 * byteCount bits, wherever the byte boundaries are: one byte taken from 12
// bits leaves the first 4.
void pbBufferDelTrailing(Ref<PbBuffer>* buf, int64_t byteCount) { pbBufferBitDelTrailing(buf, countInBits(byteCount)); }
