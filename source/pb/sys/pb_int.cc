/*
 * Signed overflow is undefined in C++, so the sums, products and quotients are tested before they
 * are computed. Where one does not fit, the saturating functions return a limit instead. The bit
 * functions take a mask from bitOf, rangeOf, highestOf or lowestOf, which check their arguments
 * because range() checks nothing.
 */
#include "pb/sys/pb_int.h"
#include <algorithm>
#include <bit>
#include <utility>
#include "pb/sys/pb_abort.h"

int64_t pbIntMin(int64_t a, int64_t b) { return std::min(a, b); }

int64_t pbIntMax(int64_t a, int64_t b) { return std::max(a, b); }

void pbIntSortPair(int64_t* a, int64_t* b) {
    PB_CHECK( a );
    PB_CHECK( b );
    if (*b < *a) std::swap(*a, *b);
}

void pbIntExchange(int64_t* a, int64_t* b) {
    PB_CHECK( a );
    PB_CHECK( b );
    std::swap(*a, *b);
}

int64_t pbIntConstrain(int64_t value, int64_t bound1, int64_t bound2) {
    // std::clamp is undefined if its lower bound exceeds the upper one, hence the ordering: 7 with
    // bounds 5 and 1 gives 5.
    return std::clamp(value, std::min(bound1, bound2), std::max(bound1, bound2));
}

int64_t pbIntMid(int64_t a, int64_t b) {
    __int128 sum = __int128(a) + b;
    // Division drops the fraction, which already rounds a negative sum up, so only a positive one
    // needs the 1: -2 and 5 give (3 + 1) / 2 = 2, -5 and 2 give -3 / 2 = -1.
    bool roundUp = (a < 0) != (b < 0) && sum > 0;
    return int64_t((sum + roundUp) / 2);
}

int pbIntAddOk(int64_t a, int64_t b) { return PB_INT_ADD_OK(a, b); }

int pbIntSubOk(int64_t a, int64_t b) { return PB_INT_SUB_OK(a, b); }

int pbIntMulOk(int64_t a, int64_t b) { return PB_INT_MUL_OK(a, b); }

int pbIntDivOk(int64_t a, int64_t b) { return b != 0 && !(a == PB_INT_MIN && b == -1); }

int64_t pbIntAbs(int64_t value) {
    PB_CHECK( pbIntMulOk( value, -1 ) );
    return value < 0 ? -value : value;
}

int64_t pbIntAbsSaturating(int64_t value) { return value == PB_INT_MIN ? PB_INT_MAX : pbIntAbs(value); }

int64_t pbIntAddSaturating(int64_t a, int64_t b) {
    if (PB_INT_ADD_OK(a, b)) return a + b;
    // A sum overflows only if both operands have the same sign, so the sign of b tells the
    // direction.
    return b < 0 ? PB_INT_MIN : PB_INT_MAX;
}

int64_t pbIntSubSaturating(int64_t a, int64_t b) {
    if (PB_INT_SUB_OK(a, b)) return a - b;
    return b > 0 ? PB_INT_MIN : PB_INT_MAX;
}

int64_t pbIntMulSaturating(int64_t a, int64_t b) {
    if (PB_INT_MUL_OK(a, b)) return a * b;
    return (a < 0) == (b < 0) ? PB_INT_MAX : PB_INT_MIN;
}

int64_t pbIntDivSaturating(int64_t a, int64_t b) {
    // pbIntDivOk refuses 0 too, so without this test a division by 0 would return PB_INT_MAX.
    if (b == 0) pb___Abort(nullptr, __FILE__, __LINE__, nullptr);
    return pbIntDivOk(a, b) ? a / b : PB_INT_MAX;
}

// range() shifts right by this less (high - low), which must stay within 0 to 63. For bits 4 to 7
// it shifts by 60, which leaves 0xF, and then left by 4, which gives 0xF0.
constexpr int64_t topBit = PB_INT_BITS - 1;

// A mask of the bits from low to high, both included.
static int64_t range(int64_t low, int64_t high) { return int64_t(~uint64_t(0) >> (topBit - (high - low)) << low); }

static void checkBit(int64_t bit) {
    PB_CHECK( bit >= 0 );
    PB_CHECK( bit < PB_INT_BITS );
}

static int64_t bitOf(int64_t bit) {
    checkBit(bit);
    return range(bit, bit);
}

int pbIntBitIsSet(int64_t value, int64_t bit) { return (value & bitOf(bit)) != 0; }

int64_t pbIntBitSet(int64_t value, int64_t bit) { return value | bitOf(bit); }

int64_t pbIntBitClear(int64_t value, int64_t bit) { return value & ~bitOf(bit); }

static int64_t rangeOf(int64_t a, int64_t b) {
    pbIntSortPair(&a, &b);
    PB_CHECK( b < PB_INT_MAX );
    checkBit(a);
    checkBit(b);
    return range(a, b);
}

int64_t pbIntBitSetRange(int64_t value, int64_t bit1, int64_t bit2) { return value | rangeOf(bit1, bit2); }

int64_t pbIntBitClearRange(int64_t value, int64_t bit1, int64_t bit2) { return value & ~rangeOf(bit1, bit2); }

static int64_t highestOf(int64_t highest) {
    PB_CHECK( highest >= 0 );
    PB_CHECK( highest <= PB_INT_BITS );
    // A count of 0 would make range() shift by 64, which is undefined. A count of 8 gives bits 56
    // to 63.
    return highest ? range(PB_INT_BITS - highest, topBit) : 0;
}

int64_t pbIntBitSetHighest(int64_t value, int64_t highest) { return value | highestOf(highest); }

int64_t pbIntBitClearHighest(int64_t value, int64_t highest) { return value & ~highestOf(highest); }

static int64_t lowestOf(int64_t lowest) {
    PB_CHECK( lowest >= 0 );
    PB_CHECK( lowest <= PB_INT_BITS );
    return lowest ? range(0, lowest - 1) : 0;
}

int64_t pbIntBitSetLowest(int64_t value, int64_t lowest) { return value | lowestOf(lowest); }

int64_t pbIntBitClearLowest(int64_t value, int64_t lowest) { return value & ~lowestOf(lowest); }

int64_t pbIntBitHighest(int64_t value) { return topBit - std::countl_zero(uint64_t(value)); }

// countr_zero returns 64 for 0, so -1 needs a case of its own; in pbIntBitHighest, 63 - 64 yields
// it.
int64_t pbIntBitLowest(int64_t value) { return value ? std::countr_zero(uint64_t(value)) : -1; }

int64_t pbIntBitCount(int64_t value) { return std::popcount(uint64_t(value)); }
