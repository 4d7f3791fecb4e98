// Arithmetic on int64_t that never overflows unnoticed, and operations on its bits. Any thread may call. A null pointer
// ends the process.
#pragma once
#include <cstdint>

constexpr int64_t PB_INT_BITS = 64;
constexpr int64_t PB_INT_MIN = INT64_MIN;
constexpr int64_t PB_INT_MAX = INT64_MAX;

// Whether the result of the operation fits into an int64_t.
constexpr bool PB_INT_ADD_OK(int64_t a, int64_t b) {
    int64_t sum = 0;
    return !__builtin_add_overflow(a, b, &sum);
}

constexpr bool PB_INT_SUB_OK(int64_t a, int64_t b) {
    int64_t difference = 0;
    return !__builtin_sub_overflow(a, b, &difference);
}

constexpr bool PB_INT_MUL_OK(int64_t a, int64_t b) {
    int64_t product = 0;
    return !__builtin_mul_overflow(a, b, &product);
}

extern "C" {
int64_t pbIntMin(int64_t a, int64_t b);
int64_t pbIntMax(int64_t a, int64_t b);
void pbIntSortPair(int64_t* a, int64_t* b);  // swaps them if *a is the larger
void pbIntExchange(int64_t* a, int64_t* b);
int64_t pbIntConstrain(int64_t value, int64_t bound1, int64_t bound2);  // clamps; the bounds may come in either order

// The mean, without overflow. A half is rounded towards zero, or up if exactly one of the two is negative.
int64_t pbIntMid(int64_t a, int64_t b);

// Whether the result of the operation exists and fits into an int64_t.
int pbIntAddOk(int64_t a, int64_t b);
int pbIntSubOk(int64_t a, int64_t b);
int pbIntMulOk(int64_t a, int64_t b);
int pbIntDivOk(int64_t a, int64_t b);

// PB_INT_MIN ends the process.
int64_t pbIntAbs(int64_t value);

// These return PB_INT_MIN or PB_INT_MAX in place of a result that does not fit. Division by 0 ends the process.
int64_t pbIntAbsSaturating(int64_t value);
int64_t pbIntAddSaturating(int64_t a, int64_t b);
int64_t pbIntSubSaturating(int64_t a, int64_t b);
int64_t pbIntMulSaturating(int64_t a, int64_t b);
int64_t pbIntDivSaturating(int64_t a, int64_t b);

// Bits are numbered from 0, the lowest, to 63; any other number ends the process. A range includes both its ends, which
// may come in either order. Set and Clear return the changed value.
int pbIntBitIsSet(int64_t value, int64_t bit);
int64_t pbIntBitSet(int64_t value, int64_t bit);
int64_t pbIntBitClear(int64_t value, int64_t bit);
int64_t pbIntBitSetRange(int64_t value, int64_t bit1, int64_t bit2);
int64_t pbIntBitClearRange(int64_t value, int64_t bit1, int64_t bit2);

// These set or clear as many bits at one end as the second argument says. A count outside 0 to 64 ends the process.
int64_t pbIntBitSetHighest(int64_t value, int64_t highest);
int64_t pbIntBitClearHighest(int64_t value, int64_t highest);
int64_t pbIntBitSetLowest(int64_t value, int64_t lowest);
int64_t pbIntBitClearLowest(int64_t value, int64_t lowest);

// The number of the highest or lowest set bit, or -1 if none is set, and the count of set bits.
int64_t pbIntBitHighest(int64_t value);
int64_t pbIntBitLowest(int64_t value);
int64_t pbIntBitCount(int64_t value);
}
