// How long it takes to move, to cancel and to set one of 100,000 timers, on 1 and 8 threads: the runtime's timers
// beside the usual ordered map under a lock.
#include <chrono>
#include <cstdio>
#include <functional>
#include <map>
#include <mutex>
#include <thread>
#include <vector>
#include "pb/pb.h"

constexpr int count = 100'000, steps = 2'000'000;

struct MapTimers {
    std::mutex mutex;
    std::multimap<int64_t, int> byTime;
    std::vector<std::multimap<int64_t, int>::iterator> places;

    MapTimers() {
        for (int i = 0; i < count; ++i) places.push_back(byTime.emplace(3600000 + i, i));
    }
    void schedule(int i, int64_t milliseconds) {
        int64_t due = pbTimestamp() + milliseconds;
        std::lock_guard lock(mutex);
        byTime.erase(places[size_t(i)]);
        places[size_t(i)] = byTime.emplace(due, i);
    }
};

// Each thread has timers of its own, all over the table.
static void measure(const char* what, const std::function<void(int timer, uint32_t random)>& step) {
    for (int threadCount : {1, 8}) {
        auto begin = std::chrono::steady_clock::now();
        {
            std::vector<std::jthread> threads;
            for (int t = 0; t < threadCount; ++t)
                threads.emplace_back([&, t] {
                    uint32_t random = uint32_t(t + 1);
                    for (int i = 0; i < steps; ++i) {
                        random = random * 1664525 + 1013904223;
                        step(int(random >> 8) % (count / 8) * 8 + t, random);
                    }
                });
        }
        std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - begin;
        printf("%-22s %d threads: %6.1f ns each, %6.1f million a second\n", what, threadCount, time.count() / steps,
               threadCount * steps / time.count() * 1e3);
    }
}

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    {
        Ref<PbBarrier> barrier = pbBarrierCreate(true);
        std::vector<Ref<PbTimer>> timers;
        for (int i = 0; i < count; ++i) timers.emplace_back(pbTimerCreateWithBarrier(barrier));
        for (PbTimer* timer : timers) pbTimerSchedule(timer, 3600000);

        measure("move by up to an hour",
                [&](int i, uint32_t random) { pbTimerSchedule(timers[size_t(i)], 3600000 + random % 3600000); });
        measure("move, always later", [&](int i, uint32_t) { pbTimerSchedule(timers[size_t(i)], 7200000); });
        measure("cancel and set", [&](int i, uint32_t random) {
            pbTimerUnschedule(timers[size_t(i)]);
            pbTimerSchedule(timers[size_t(i)], 3600000 + random % 3600000);
        });
        MapTimers map;
        measure("ordered map: move", [&](int i, uint32_t random) { map.schedule(i, 3600000 + random % 3600000); });
    }
    pbRuntimeShutdown();
}
