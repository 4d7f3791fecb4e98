// The calendar time as OpenSSL sees it on the workers. The test's own thread, and so the far end, keeps the true time:
// what a peer is not to get must not depend on its own clock.
#pragma once
#include <chrono>

// The clock is away from the true time for as long as this lives.
class WallClock {
public:
    explicit WallClock(std::chrono::seconds shift) { move(shift); }

    WallClock(const WallClock&) = delete;

    ~WallClock() { move(std::chrono::seconds(0)); }

    static void move(std::chrono::seconds shift);  // away from the true time, whatever it was before
};
