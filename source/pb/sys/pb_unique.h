// The pool of small numbers that tell living objects apart (pb___ObjUnique). Any thread may get and put numbers.
#pragma once
#include <cstdint>

constexpr int64_t PB___UNIQUE_INVALID = -1;

constexpr bool PB___UNIQUE_OK(int64_t uni) { return uni >= 0; }

extern "C" {
void pb___UniqueStartup();
void pb___UniqueShutdown();

// Get returns a number that is not in use, preferring the one that was put back last. Putting back a number that is not
// in use ends the process.
int64_t pb___UniqueGet();
void pb___UniquePut(int64_t uni);
}
