// The monotonic clock, and conversions between milliseconds and nanoseconds. Any thread may call.
#pragma once
#include <cstdint>

constexpr bool PB_NANOSECONDS_OK(int64_t nanoseconds) { return nanoseconds >= 0; }

extern "C" {
// Reads CLOCK_MONOTONIC, in milliseconds. Most code uses pbTimestamp() of pb_timer.h.
int64_t pb___Timestamp();

// Start-up ends the process if the clock is coarser than 10 milliseconds.
void pb___TimestampStartup();
void pb___TimestampShutdown();

// If the result does not fit, Try returns -1 and Saturating PB_INT_MAX. Truncate rounds down and Extend rounds up. A
// negative time ends the process.
int64_t pbNanosecondsTryConvertFromMilliseconds(int64_t milliseconds);
int64_t pbNanosecondsConvertFromMillisecondsSaturating(int64_t milliseconds);
int64_t pbNanosecondsConvertToMillisecondsTruncate(int64_t nanoseconds);
int64_t pbNanosecondsConvertToMillisecondsExtend(int64_t nanoseconds);
}
