// Small numbers that tell objects apart. They are used again; the one given back last comes first.
#pragma once
#include <cstdint>

extern "C" {
void pb___UniqueStartup();
void pb___UniqueShutdown();
int64_t pb___UniqueGet();
void pb___UniquePut(int64_t uni);
}
