/*
 * Checks the bit buffer: reading, order, editing, sharing and the size of its allocation. Most
 * cases make a buffer with bits() and compare its printed form, where "/4" says that only four
 * bits of the last byte count. Edits take a pointer to the Ref, because an edit may put another
 * buffer there while other holders keep the old content. The last test repeats random edits on a
 * text of digits and compares both after each step.
 */
#include <gtest/gtest.h>
#include <random>
#include "pb/pb.h"
#include "support/values.h"

// The buffer of a number: 0xABC and 12 bits make [ab c0/4].
static New<PbBuffer> bits(int64_t value, int64_t count) { return pbBufferCreateFromBits(value, count); }

TEST(Buffer, ReadsBitsAtAnyPlace) {
    Ref<PbBuffer> buf = bits(0xABCD, 16);
    Ref<PbBuffer> odd = bits(0xABC, 12);
    Ref<PbBuffer> ones = bits(-1, 64);
    EXPECT_EQ(printed(Ref(pbBufferCreate())) + printed(buf) + printed(odd) + printed(Ref(bits(5, 3))),
              "[][ab cd][ab c0/4][a0/3]");
    // Bits are counted from the highest of the first byte: the first 12 of [ab cd] are abc, and 8
    // from bit 4 on are bc.
    EXPECT_EQ(pbBufferReadBits(buf, 0, 12), 0xABC);
    EXPECT_EQ(pbBufferBitReadBits(buf, 4, 8), 0xBC);
    EXPECT_EQ(pbBufferBitReadByte(buf, 4), 0xBC);
    EXPECT_EQ(pbBufferReadBits(ones, 0, 64), -1);
    // ab cd is 1010 1011 1100 1101. The eleven bits from bit 3 on are 0101 1110 011, which is 5e
    // and three bits of 60.
    EXPECT_EQ(printed(Ref(pbBufferBitRead(buf, 3, 11))), "[5e 60/3]");
    uint8_t bytes[2] = {};
    pbBufferBitReadBytes(ones, 3, bytes, 2);
    EXPECT_EQ(bytes[0], 0xFF);
    EXPECT_EQ(bytes[1], 0xFF);

    // Only whole bytes count here, so 12 bits have length 1. Byte 1 would need bits 8 to 15 and
    // cannot be read.
    EXPECT_EQ(pbBufferLength(odd), 1);
    EXPECT_EQ(pbBufferBitLength(odd), 12);
    EXPECT_FALSE(pbBufferBitIsAligned(odd));
    EXPECT_EQ(pbBufferReadByte(odd, 0), 0xAB);
    EXPECT_DEATH(pbBufferReadByte(odd, 1), "Expression: bitIdx \\+ bitCount <= buf->bitLength\n");
    EXPECT_DEATH(pbBufferReadByte(odd, -1), "Expression: PB___INT_UNSIGNED_FROM_PB_INT_CONV_OK\\( byteIdx \\)\n");
    // The length in bits has to fit into an int64_t: (2^63 - 1) / 8, rounded down, is 2^60 - 1
    // bytes.
    EXPECT_EQ(pbBufferSpace(Ref(pbBufferCreate())), 1152921504606846975);
}

TEST(Buffer, IsOrderedByBytesThenLength) {
    // In turn: a beginning comes before the longer buffer, [01] before [01 00]; bytes decide
    // before length, [01 ff] before [02]; with equal bytes fewer bits come first, [a0/4] before
    // [a0]; the bits of a partial byte count; and the empty buffer comes before a single zero bit.
    struct {
        int64_t less, lessCount, more, moreCount;
    } cases[] = {{1, 8, 0x100, 16}, {0x1FF, 16, 2, 8}, {0xA, 4, 0xA0, 8}, {0x51, 7, 0x53, 7}, {0, 0, 0, 1}};

    for (auto c : cases) {
        Ref<PbBuffer> less = bits(c.less, c.lessCount);
        Ref<PbBuffer> more = bits(c.more, c.moreCount);
        EXPECT_LT(pbBufferCompare(less, more), 0) << printed(less) << printed(more);
        EXPECT_GT(pbBufferCompare(more, less), 0);
    }
    Ref<PbBuffer> a = bits(0xABC, 12);
    Ref<PbBuffer> b = bits(0xABCD, 16);
    pbBufferBitDelTrailing(&b, 4);
    EXPECT_TRUE(pbBufferEquals(a, b)) << "bits behind the content do not count";
}

TEST(Buffer, EditsBitsAndBytes) {
    // Outer means what lies outside the given range: of [ab cd ef], without the 16 bits from bit 4
    // on, a and f remain, and put in at bit 4 they give [aa fb cd ef]. Several cases use the
    // buffer itself, or its bytes, as the source, which must be read as it was before the edit. Of
    // the appended 0x1FF only the lowest eight bits count.
    struct Case {
        int64_t value, count;
        void (*edit)(Ref<PbBuffer>* buf);
        const char* expected;
    } cases[] = {
        {0xABC, 12, [](Ref<PbBuffer>* buf) { pbBufferAppendByte(buf, 0x1FF); }, "[ab cf f0/4]"},
        {0x80, 8, [](Ref<PbBuffer>* buf) { pbBufferBitPrependBits(buf, 1, 1); }, "[c0 00/1]"},
        {0, 16, [](Ref<PbBuffer>* buf) { pbBufferWriteBits(buf, 0, 5, 3); }, "[a0 00]"},
        {0, 16, [](Ref<PbBuffer>* buf) { pbBufferBitWriteBits(buf, 6, 0x3F, 6); }, "[03 f0]"},
        {0xFFFFFF, 24, [](Ref<PbBuffer>* buf) { pbBufferBitWriteZero(buf, 3, 20); }, "[e0 00 01]"},
        {0, 24, [](Ref<PbBuffer>* buf) { pbBufferBitWriteOne(buf, 7, 2); }, "[01 80 00]"},
        {0, 32, [](Ref<PbBuffer>* buf) { pbBufferBitWriteByteRun(buf, 4, 0x12, 3); }, "[01 21 21 20]"},
        {0xAB, 8, [](Ref<PbBuffer>* buf) { pbBufferInsertZero(buf, 1, 2); }, "[ab 00 00]"},
        {0xABCD, 16, [](Ref<PbBuffer>* buf) { pbBufferInsertOne(buf, 1, 1); }, "[ab ff cd]"},
        {0xABCD, 16, [](Ref<PbBuffer>* buf) { pbBufferBitInsertBytes(buf, 4, (const uint8_t*)"\x12", 1); },
         "[a1 2b cd]"},
        {0xABC, 12, pbBufferAppendAlignment, "[ab c0]"},
        {0xABC, 12, pbBufferPrependAlignment, "[0a bc]"},
        {0xABCD, 16, pbBufferAppendAlignment, "[ab cd]"},
        {0xABCD, 16, [](Ref<PbBuffer>* buf) { pbBufferBitDelLeading(buf, 4); }, "[bc d0/4]"},
        {0xABCD, 16, [](Ref<PbBuffer>* buf) { pbBufferBitDelInner(buf, 4, 4); }, "[ac d0/4]"},
        {0xABCD, 16, [](Ref<PbBuffer>* buf) { pbBufferBitDelOuter(buf, 4, 8); }, "[bc]"},
        {0xABC, 12, [](Ref<PbBuffer>* buf) { pbBufferDelLeading(buf, 1); }, "[c0/4]"},
        {0xABCDE, 20, [](Ref<PbBuffer>* buf) { pbBufferDelInner(buf, 1, 1); }, "[ab e0/4]"},
        {0xABCDEF, 24, [](Ref<PbBuffer>* buf) { pbBufferDelOuter(buf, 1, 1); }, "[cd]"},
        {0xABCDEF, 24, [](Ref<PbBuffer>* buf) { pbBufferWriteOuter(buf, 1, *buf, 0, 1); }, "[ab cd ef]"},
        {0xABCDEF, 24, [](Ref<PbBuffer>* buf) { pbBufferBitInsertOuter(buf, 4, *buf, 4, 16); }, "[aa fb cd ef]"},
        {0xABC, 12, [](Ref<PbBuffer>* buf) { pbBufferAppendTrailing(buf, *buf, 1); }, "[ab cb c0/4]"},
        {0xABCD, 16, [](Ref<PbBuffer>* buf) { pbBufferPrependInner(buf, *buf, 1, 1); }, "[cd ab cd]"},
        {0xABCDEF, 24, [](Ref<PbBuffer>* buf) { pbBufferBitInsertBytes(buf, 4, pbBufferBacking(*buf), 2); },
         "[aa bc db cd ef]"},
        {0xABCDEF, 24, [](Ref<PbBuffer>* buf) { pbBufferBitWriteBytes(buf, 4, pbBufferBacking(*buf), 2); },
         "[aa bc df]"},
    };

    for (const Case& c : cases) {
        // Each edit runs on a buffer with one holder and on one with two. The result has to be the
        // same, and the second holder must still see the old content.
        Ref<PbBuffer> own = bits(c.value, c.count);
        Ref<PbBuffer> shared = bits(c.value, c.count);
        Ref<PbBuffer> held = shared;
        c.edit(&own);
        c.edit(&shared);
        EXPECT_EQ(printed(own), c.expected);
        EXPECT_EQ(printed(shared), c.expected);
        EXPECT_EQ(printed(held), printed(Ref(bits(c.value, c.count))));
    }
    Ref<PbBuffer> buf = bits(0xABCD, 16);
    Ref<PbBuffer> held = buf;
    // A null source is fine for a count of 0, and index 2, just behind the last byte, is still a
    // valid place.
    pbBufferWriteBytes(&buf, 2, nullptr, 0);
    EXPECT_EQ(buf, held) << "nothing was written";
    pbBufferDelOuter(&buf, 1, 0);
    EXPECT_EQ(buf, Ref(pbBufferCreate()));
    // 16 bits from bit 8 on would end at 24, but the buffer has 16: a write does not make it
    // longer.
    EXPECT_DEATH(pbBufferWrite(&held, 1, held), "Expression: bitIdx \\+ bitCount <= \\(\\*buf\\)->bitLength\n");
}

TEST(Buffer, NeverWritesForeignMemory) {
    uint8_t bytes[] = {1, 2, 3, 4};
    Ref<PbString> owner = pbStringCreateFromCstr("x", 1);
    PbObj* obj = pbStringObj(owner);
    {
        Ref<PbBuffer> buf = pbBufferCreateFromBytesUseWithRef(bytes, 4, obj);
        // Cutting off the front only moves the beginning, so the buffer still points into the
        // foreign array.
        pbBufferDelLeading(&buf, 1);
        EXPECT_EQ(pbBufferBacking(buf), bytes + 1);
        // Closing a gap would have to move bytes, so this must happen in a copy.
        pbBufferDelInner(&buf, 1, 1);
        EXPECT_EQ(printed(buf), "[02 04]");
        buf = pbBufferCreateFromBytesUseWithRef(bytes, 4, obj);
        pbBufferAppendByte(&buf, 5);
        pbBufferWriteByte(&buf, 0, 9);
        EXPECT_EQ(printed(buf), "[09 02 03 04 05]");
    }
    // The digits from the last to the first byte: 4321 means that 1, 2, 3, 4 are unchanged.
    EXPECT_EQ(bytes[0] + 10 * bytes[1] + 100 * bytes[2] + 1000 * bytes[3], 4321);
    // Only the owner's own reference is left, so the buffers have given theirs back.
    EXPECT_EQ(pb___RetainCountValue(&obj->retainCount), 1);
}

TEST(Buffer, GrowsAndShrinksWithItsContent) {
    Ref<PbBuffer> buf = pbBufferCreate();
    // The expected sizes are the content plus 240 spare bytes whenever new memory is taken: 10 +
    // 240, 171 + 240 and, after the shrinking, 800 + 240. The 160 bytes still fit behind the first
    // ten, one more does not.
    auto allocated = [&] { return pb___ObjDbgAllocationSize(pbBufferObj(buf)); };
    pbBufferAppendZero(&buf, 10);
    EXPECT_EQ(allocated(), 250);
    pbBufferAppendZero(&buf, 160);
    EXPECT_EQ(allocated(), 250);
    pbBufferAppendByte(&buf, 0);
    EXPECT_EQ(allocated(), 411);
    pbBufferInsertOne(&buf, 100, 239);
    EXPECT_EQ(allocated(), 411) << "both ends have room for it";
    pbBufferInsertOne(&buf, 100, 590);
    EXPECT_EQ(pbBufferLength(buf), 1000);
    pbBufferDelLeading(&buf, 200);
    EXPECT_EQ(allocated(), 1040);
}

// Against a text of zeros and ones, through every way of making and closing room.
TEST(Buffer, KeepsItsBitsThroughRandomChanges) {
    // The fixed seed and the plain remainder give the same steps in every run, so a failure can be
    // repeated.
    std::mt19937 random(1);
    auto below = [&](int64_t n) { return int64_t(random() % uint64_t(n)); };
    auto digits = [](PbBuffer* buf) {
        std::string text;
        for (int64_t i = 0; i < pbBufferBitLength(buf); ++i) text += char('0' + pbBufferBitReadBits(buf, i, 1));
        return text;
    };
    Ref<PbBuffer> buf = pbBufferCreate();
    Ref<PbBuffer> src = pbBufferCreate();
    for (int i = 0; i < 500; ++i) pbBufferAppendByte(&src, int(below(256)));
    std::string text;
    std::string all = digits(src);
    for (int step = 0; step < 2000; ++step) {
        // Hundreds of steps alternate between single bits and whole bytes, as aligned content may
        // take other paths.
        int64_t unit = step / 100 % 2 ? 8 : 1;
        // Rounded down, so that an index in whole bytes stays within a text that ends amid a byte.
        int64_t size = int64_t(text.size()) / unit;
        int64_t most = step % 7 ? 20 : 400;
        // The beginning and the end are as likely as all places together.
        int64_t where[] = {0, size, below(size + 1)};
        int64_t idx = where[below(3)] * unit;
        int64_t count = below(most) * unit;
        // 52 insertions are followed by 48 deletions, so the buffer both grows and shrinks by a
        // lot.
        if (step % 100 < 52) {
            // count is at most 399 * 8 = 3192, so the limit stays positive and the range lies
            // within the 4000 bits of src. The offset is in bits even when whole bytes are
            // inserted.
            int64_t offset = below(4000 - count);
            pbBufferBitInsertInner(&buf, idx, src, offset, count);
            text.insert(size_t(idx), all, size_t(offset), size_t(count));
        } else {
            count = std::min(int64_t(text.size()) - idx, count);
            pbBufferBitDelInner(&buf, idx, count);
            text.erase(size_t(idx), size_t(count));
        }
        ASSERT_EQ(digits(buf), text);
    }
}
