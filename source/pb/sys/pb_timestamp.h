// Milliseconds of the monotonic clock, and nanoseconds.
#pragma once
#include <cstdint>

constexpr bool PB_NANOSECONDS_OK(int64_t nanoseconds) { return nanoseconds >= 0; }

extern "C" {
int64_t pb___Timestamp();
void pb___TimestampStartup();
void pb___TimestampShutdown();

int64_t pbNanosecondsTryConvertFromMilliseconds(int64_t milliseconds);  // -1 when it does not fit
int64_t pbNanosecondsConvertFromMillisecondsSaturating(int64_t milliseconds);
int64_t pbNanosecondsConvertToMillisecondsTruncate(int64_t nanoseconds);
int64_t pbNanosecondsConvertToMillisecondsExtend(int64_t nanoseconds);
}
