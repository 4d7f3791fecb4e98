// Small numbers that tell objects apart. They are used again; the one given back last comes first.
#pragma once
#include <cstdint>

constexpr int64_t PB___UNIQUE_INVALID = -1;

constexpr bool PB___UNIQUE_OK(int64_t uni) { return uni >= 0; }

extern "C" {
void pb___UniqueStartup();
void pb___UniqueShutdown();
int64_t pb___UniqueGet();
void pb___UniquePut(int64_t uni);
}
