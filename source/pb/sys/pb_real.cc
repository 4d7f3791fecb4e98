/*
 * The comparisons all rest on pbRealEquals and its fixed tolerance, so equality is not transitive.
 */
#include "pb/sys/pb_real.h"
#include <cmath>
#include <limits>
#include "pb/sys/pb_int.h"

constexpr double epsilon = std::numeric_limits<double>::epsilon();

int pbRealIsNan(double x) { return std::isnan(x); }

int pbRealIsFinite(double x) { return std::isfinite(x); }

int pbRealOk(double x) { return std::isfinite(x); }

// Two bounds instead of a difference keep equal infinities equal, as infinity minus infinity is
// NaN.
int pbRealEquals(double a, double b) { return a >= b - epsilon && a <= b + epsilon; }

int64_t pbRealCompare(double a, double b) { return pbRealEquals(a, b) ? 0 : a < b ? -1 : 1; }

int pbRealEqualsInt(int64_t integer, double x) { return pbRealEquals(x, double(integer)); }

int64_t pbRealCompareInt(int64_t integer, double x) { return pbRealCompare(x, double(integer)); }

double pbRealTrunc(double x) { return std::trunc(x); }

int64_t pbRealToInt(double x) {
    // A double holds 2^63 exactly, but not PB_INT_MAX. Casting a value outside the range would be
    // undefined.
    constexpr double limit = 0x1p63;
    if (x >= limit) return PB_INT_MAX;
    return x >= -limit ? int64_t(x) : PB_INT_MIN;  // NaN fails both comparisons
}
