// These two functions take the place of the C library's for all that the program loads.
#include "ins/wall_clock.h"
#include <sys/time.h>
#include <unistd.h>
#include <atomic>
#include <ctime>

static std::atomic<int64_t> shiftInSeconds;

void WallClock::move(std::chrono::seconds shift) { shiftInSeconds = shift.count(); }

static timespec now() {
    timespec time;
    clock_gettime(CLOCK_REALTIME, &time);
    bool isOfTest = gettid() == getpid();
    if (!isOfTest) time.tv_sec += shiftInSeconds;
    return time;
}

extern "C" time_t time(time_t* optionalPlace) noexcept {
    time_t seconds = now().tv_sec;
    if (optionalPlace) *optionalPlace = seconds;
    return seconds;
}

extern "C" int gettimeofday(timeval* place, void*) noexcept {
    timespec time = now();
    *place = {time.tv_sec, time.tv_nsec / 1000};
    return 0;
}
