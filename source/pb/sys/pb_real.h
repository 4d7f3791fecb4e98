// Tests and comparisons of doubles. Any thread may call, and no value ends the process.
#pragma once
#include <cstdint>

extern "C" {
int pbRealIsNan(double x);
int pbRealIsFinite(double x);
int pbRealOk(double x);  // the same as pbRealIsFinite

// Two numbers are equal if they differ by no more than DBL_EPSILON, however large or small they are. Compare returns
// -1, 0 or 1, and 1 if either is NaN.
int pbRealEquals(double a, double b);
int64_t pbRealCompare(double a, double b);

// Note the order: CompareInt is pbRealCompare(x, integer), so it returns -1 if x is the smaller.
int pbRealEqualsInt(int64_t integer, double x);
int64_t pbRealCompareInt(int64_t integer, double x);

// These round towards zero. ToInt clamps to the range of int64_t, and returns PB_INT_MIN for NaN.
double pbRealTrunc(double x);
int64_t pbRealToInt(double x);
}
