// How long it takes to move, to cancel and to set one of 100,000 timers, on 1 and 8 threads: the runtime's timers
// beside the usual ordered map under a lock.
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <functional>
#include <map>
#include <mutex>
#include <vector>
#include "measure.h"
#include "pb/pb.h"

constexpr int count = 100'000, steps = 200'000;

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

// Each thread has timers of its own, all over the table. The best of some rounds counts, and processor time stands
// beside it: others use this machine, too.
static void measure(const char* what, const std::function<void(int timer, uint32_t random)>& step) {
    for (int threadCount : {1, 8}) {
        double wall = 1e99;
        double processor = 1e99;
        for (int round = 0; round < 7; ++round) {
            auto used = std::clock();
            double seconds = bench::secondsOnThreads(threadCount, [&](int thread) {
                uint32_t random = uint32_t(thread + 1);
                for (int i = 0; i < steps; ++i) {
                    random = random * 1664525 + 1013904223;
                    step(int(random >> 8) % (count / 8) * 8 + thread, random);
                }
            });
            wall = std::min(wall, seconds * 1e9 / steps);
            processor = std::min(processor, double(std::clock() - used) * (1e9 / CLOCKS_PER_SEC) / steps / threadCount);
        }
        printf("%-22s %d threads: %6.1f ns each (%5.1f ns of processor time), %5.1f million a second\n", what,
               threadCount, wall, processor, threadCount / wall * 1e3);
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
