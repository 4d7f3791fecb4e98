/*
 * Reads the clock as seconds and nanoseconds, and joins them into one count of milliseconds. The
 * conversions are independent of the clock and keep no state; each checks for a negative time
 * first.
 */
#include "pb/sys/pb_timestamp.h"
#include <ctime>
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"

constexpr int64_t millisecondsPerSecond = 1000;
constexpr int64_t nanosecondsPerMillisecond = 1000000;

void pb___TimestampStartup() {
    timespec ts;
    if (clock_getres(CLOCK_MONOTONIC, &ts))
        pb___Abort("failed to get clock resolution (CLOCK_MONOTONIC)", __FILE__, __LINE__, nullptr);
    PB_CHECK( ts.tv_sec == 0 );
    PB_CHECK( ts.tv_nsec >= 0 );
    PB_CHECK( ts.tv_nsec < 1000000000L );
    PB_CHECK( ts.tv_nsec <= 10000000L );
}

void pb___TimestampShutdown() {}

int64_t pb___Timestamp() {
    timespec ts;
    if (clock_gettime(CLOCK_MONOTONIC, &ts))
        pb___Abort("failed to get time (CLOCK_MONOTONIC)", __FILE__, __LINE__, nullptr);
    PB_CHECK( ts.tv_sec > 0 || ( ts.tv_sec == 0 && ts.tv_nsec > 0 ) );
    PB_CHECK( ts.tv_nsec >= 0 );
    PB_CHECK( ts.tv_nsec < 1000000000L );
    // The rest below a millisecond is dropped: 12 s and 345678901 ns give 12000 + 345 = 12345.
    return ts.tv_sec * millisecondsPerSecond + ts.tv_nsec / nanosecondsPerMillisecond;
}

int64_t pbNanosecondsTryConvertFromMilliseconds(int64_t milliseconds) {
    PB_CHECK( milliseconds >= 0 );
    // The largest value that passes is 9223372036854.
    if (!PB_INT_MUL_OK(milliseconds, nanosecondsPerMillisecond)) return -1;
    return milliseconds * nanosecondsPerMillisecond;
}

int64_t pbNanosecondsConvertFromMillisecondsSaturating(int64_t milliseconds) {
    PB_CHECK( milliseconds >= 0 );
    return pbIntMulSaturating(milliseconds, nanosecondsPerMillisecond);
}

int64_t pbNanosecondsConvertToMillisecondsTruncate(int64_t nanoseconds) {
    PB_CHECK( PB_NANOSECONDS_OK( nanoseconds ) );
    return nanoseconds / nanosecondsPerMillisecond;
}

int64_t pbNanosecondsConvertToMillisecondsExtend(int64_t nanoseconds) {
    PB_CHECK( PB_NANOSECONDS_OK( nanoseconds ) );
    // Adding 1 after the division can't overflow, whereas adding 999999 before it could. 1000001
    // gives 1 + 1 = 2, and 1000000 gives 1.
    return nanoseconds / nanosecondsPerMillisecond + (nanoseconds % nanosecondsPerMillisecond != 0);
}
