// How the benchmarks take times. Every result is in seconds of wall-clock time.
#pragma once
#include <algorithm>
#include <chrono>
#include <limits>
#include <thread>
#include <vector>

namespace bench {
// Tells the time since it was made.
class Stopwatch {
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();

public:
    double seconds() const { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); }
};

// The time of one call of work(). If that returns something, freeing it is not part of the time.
double seconds(auto&& work) {
    Stopwatch watch;
    if constexpr (std::is_void_v<decltype(work())>) {
        work();
        return watch.seconds();
    } else {
        [[maybe_unused]] auto result = work();
        return watch.seconds();
    }
}

// The time of the fastest of several calls, which is the one that other programs disturbed least.
double bestSeconds(int rounds, auto&& work) {
    double best = std::numeric_limits<double>::max();
    for (int round = 0; round < rounds; ++round) best = std::min(best, seconds(work));
    return best;
}

// Calls work(0), work(1) and so on, each on a thread of its own, and returns the time until all have ended.
double secondsOnThreads(int threadCount, auto&& work) {
    return seconds([&] {
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < threadCount; ++thread) threads.emplace_back(work, thread);
    });
}

// Keeps the compiler from leaving out the work that made a value.
template <class T> void keep(const T& value) { asm volatile("" : : "r"(&value) : "memory"); }
}  // namespace bench
