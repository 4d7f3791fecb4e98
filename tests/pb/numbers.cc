/*
 * Checks the integer, real, time and memory helpers at the edges of their ranges. The saturating
 * functions stop at the nearest limit, others report failure by a special result, and the checked
 * ones end the process, which the death tests confirm by the failed expression.
 */
#include <gtest/gtest.h>
#include <cmath>
#include "pb/pb.h"

TEST(Int, NeverOverflowsUnseen) {
    // Negating PB_INT_MIN gives 2^63, one more than PB_INT_MAX, so such rows saturate or report 0.
    // Middles that end in a half are rounded up: -4 and -1 give -2, and 3 and -4 give 0.
    struct {
        int64_t result, expected;
    } cases[] = {
        {pbIntMulSaturating(PB_INT_MIN, -1), PB_INT_MAX},
        {pbIntMulSaturating(int64_t(1) << 62, -4), PB_INT_MIN},
        {pbIntAddSaturating(PB_INT_MIN, -1), PB_INT_MIN},
        {pbIntSubSaturating(0, PB_INT_MIN), PB_INT_MAX},
        {pbIntDivSaturating(PB_INT_MIN, -1), PB_INT_MAX},
        {pbIntDivOk(PB_INT_MIN, -1), 0},
        {pbIntAbsSaturating(PB_INT_MIN), PB_INT_MAX},
        {pbIntMid(7, 3), 5},
        {pbIntMid(-4, -1), -2},
        {pbIntMid(-1, 2), 1},
        {pbIntMid(3, -4), 0},
        {pbIntMid(PB_INT_MAX, PB_INT_MAX), PB_INT_MAX},
        {pbIntConstrain(7, 5, 1), 5},
    };

    // The pointer difference prints the index of a failing row.
    for (auto& row : cases) EXPECT_EQ(row.result, row.expected) << &row - cases;
    EXPECT_DEATH(pbIntAbs(PB_INT_MIN), "pbIntMulOk\\( value, -1 \\)");
}

TEST(Int, Bits) {
    // Counts start from the named end: clearing the 60 highest bits of -1 leaves 15. A range
    // includes both ends, in either order, so 3 and 1 set bits 1 to 3, which is 14. Searching a
    // value without bits gives -1.
    struct {
        int64_t result, expected;
    } cases[] = {
        {pbIntBitSetHighest(0, 1), PB_INT_MIN},
        {pbIntBitSetHighest(5, 0), 5},
        {pbIntBitSetLowest(0, 64), -1},
        {pbIntBitClearLowest(-1, 63), PB_INT_MIN},
        {pbIntBitClearHighest(-1, 60), 15},
        {pbIntBitSetRange(0, 3, 1), 14},
        {pbIntBitClearRange(-1, 0, 63), 0},
        {pbIntBitHighest(0), -1},
        {pbIntBitLowest(0), -1},
        {pbIntBitHighest(-1), 63},
        {pbIntBitLowest(40), 3},
        {pbIntBitCount(-1), 64},
    };

    for (auto& row : cases) EXPECT_EQ(row.result, row.expected) << &row - cases;
    EXPECT_DEATH(pbIntBitSet(0, 64), "bit < PB_INT_BITS");
}

TEST(Real, ComparesWithTolerance) {
    // The sum is one representable step away from 0.3 and counts as equal. Doubles near 1e20 are
    // 16384 apart, so the next pair differs by six steps and doesn't.
    EXPECT_TRUE(pbRealEquals(0.1 + 0.2, 0.3));
    EXPECT_FALSE(pbRealEquals(1e20, 1e20 + 1e5));
    EXPECT_EQ(pbRealCompare(NAN, 1), 1);
    EXPECT_EQ(pbRealCompareInt(3, 2.5), -1);
    // This is 2^63, just past the largest integer. Values out of range saturate, NaN gives the
    // minimum, and fractions are cut off towards zero.
    EXPECT_EQ(pbRealToInt(9.223372036854776e18), PB_INT_MAX);
    EXPECT_EQ(pbRealToInt(-1e300), PB_INT_MIN);
    EXPECT_EQ(pbRealToInt(NAN), PB_INT_MIN);
    EXPECT_EQ(pbRealToInt(-2.5), -2);
}

TEST(Nanoseconds, ConvertToAndFromMilliseconds) {
    // The largest number of milliseconds that fits: one more exceeds PB_INT_MAX once multiplied by
    // 1000000.
    EXPECT_EQ(pbNanosecondsTryConvertFromMilliseconds(9223372036854), 9223372036854000000);
    EXPECT_EQ(pbNanosecondsTryConvertFromMilliseconds(9223372036855), -1);
    EXPECT_EQ(pbNanosecondsConvertFromMillisecondsSaturating(9223372036855), PB_INT_MAX);
    // Extend rounds up, so a single nanosecond becomes a whole millisecond; Truncate rounds down.
    EXPECT_EQ(pbNanosecondsConvertToMillisecondsExtend(1), 1);
    EXPECT_EQ(pbNanosecondsConvertToMillisecondsExtend(PB_INT_MAX), 9223372036855);
    EXPECT_EQ(pbNanosecondsConvertToMillisecondsTruncate(999999), 0);
}

TEST(Memory, ChecksSizes) {
    EXPECT_DEATH(pbMemAlloc(0), "Expression: size > 0\n");
    // 2^62 * 4 is 2^64, which has to be caught before the product is used as a size.
    EXPECT_DEATH(pbMemAllocN(int64_t(1) << 62, 4), "PB_INT_MUL_OK\\( count, size \\)");
    EXPECT_DEATH(pbMemDupCstr(nullptr, -1), "src \\|\\| srcLength == 0");
    EXPECT_EQ(pbMemCompare("\x80", "\x01", 1), 1);  // as unsigned bytes
    // Copies two characters and adds the terminator, which EXPECT_STREQ relies on.
    char* text = pbMemDupCstr("abc", 2);
    EXPECT_STREQ(text, "ab");
    pbMemFree(text);
    pbMemFree(pbMemRealloc(nullptr, 1));
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)  // they report this in their own way
// A request for 2^62 bytes ends the process with a failed check instead of throwing
// std::bad_alloc.
TEST(Memory, ContainersReportWhenItIsExhausted) {
    // This is what they call. clang leaves out the memory of a container that nobody reads.
    EXPECT_DEATH((void)operator new(size_t(1) << 62), "Expression: res\n");
}
#endif
