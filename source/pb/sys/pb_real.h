// Real numbers, compared with an absolute tolerance of the double epsilon.
#pragma once
#include <cstdint>

extern "C" {
int pbRealIsNan(double x);
int pbRealIsFinite(double x);
int pbRealOk(double x);
int pbRealEquals(double a, double b);
int64_t pbRealCompare(double a, double b);
int pbRealEqualsInt(int64_t integer, double x);
int64_t pbRealCompareInt(int64_t integer, double x);  // the order of x and the integer
double pbRealTrunc(double x);
int64_t pbRealToInt(double x);  // cut and clamped; NaN gives the smallest integer
}
