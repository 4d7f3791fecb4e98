// Arithmetic on signed 64-bit integers that never overflows unseen, and on their bits.
#pragma once
#include <cstdint>

constexpr int64_t PB_INT_BITS = 64;
constexpr int64_t PB_INT_MIN = INT64_MIN;
constexpr int64_t PB_INT_MAX = INT64_MAX;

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
void pbIntSortPair(int64_t* a, int64_t* b);
void pbIntExchange(int64_t* a, int64_t* b);
int64_t pbIntConstrain(int64_t value, int64_t bound1, int64_t bound2);
int64_t pbIntMid(int64_t a, int64_t b);  // like signs: the mean cut towards zero; otherwise rounded up
int pbIntAddOk(int64_t a, int64_t b);
int pbIntSubOk(int64_t a, int64_t b);
int pbIntMulOk(int64_t a, int64_t b);
int pbIntDivOk(int64_t a, int64_t b);
int64_t pbIntAbs(int64_t value);
int64_t pbIntAbsSaturating(int64_t value);
int64_t pbIntAddSaturating(int64_t a, int64_t b);
int64_t pbIntSubSaturating(int64_t a, int64_t b);
int64_t pbIntMulSaturating(int64_t a, int64_t b);
int64_t pbIntDivSaturating(int64_t a, int64_t b);
int pbIntBitIsSet(int64_t value, int64_t bit);
int64_t pbIntBitSet(int64_t value, int64_t bit);
int64_t pbIntBitClear(int64_t value, int64_t bit);
int64_t pbIntBitSetRange(int64_t value, int64_t bit1, int64_t bit2);
int64_t pbIntBitClearRange(int64_t value, int64_t bit1, int64_t bit2);
int64_t pbIntBitSetHighest(int64_t value, int64_t highest);
int64_t pbIntBitClearHighest(int64_t value, int64_t highest);
int64_t pbIntBitSetLowest(int64_t value, int64_t lowest);
int64_t pbIntBitClearLowest(int64_t value, int64_t lowest);
int64_t pbIntBitHighest(int64_t value);  // -1 for 0
int64_t pbIntBitLowest(int64_t value);
int64_t pbIntBitCount(int64_t value);
}
