// What a terminate control costs, of which every flow has one: time and memory, with 100,000 alive.
#include <malloc.h>
#include <cstdio>
#include <vector>
#include "cs/cs.h"
#include "measure.h"
#include "pb/pb.h"

constexpr int total = 100'000;
constexpr int rounds = 5;

static void makeAndFree(int count) {
    std::vector<Ref<CsControlTerminate>> controls(count);
    // From the second round on, each assignment frees the control of the round before, so count of
    // them stay alive. The vector frees the last ones.
    for (int round = 0; round < rounds; ++round)
        for (auto& control : controls) control = csControlTerminateCreate(nullptr);
}

static void measureMemory() {
    std::vector<Ref<CsControlTerminate>> controls(total);
    // Read after the vector has its room, so that the table of references is not counted.
    size_t before = mallinfo2().uordblks;
    for (auto& control : controls) control = csControlTerminateCreate(nullptr);
    printf("%zu bytes each\n", (mallinfo2().uordblks - before) / total);
}

static void measureTime(int threadCount) {
    // Each of 8 threads makes 5 times 12,500 controls. If that takes 0.05 s, one costs its thread
    // 0.8 us.
    double seconds = bench::secondsOnThreads(threadCount, [=](int) { makeAndFree(total / threadCount); });
    printf("%d threads: made and freed in %.2f us on each\n", threadCount,
           seconds * 1e6 * threadCount / (rounds * total));
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    if (!pbRuntimeTryLoadModulesCstr("cs", -1)) return 1;
    measureMemory();
    measureTime(1);
    measureTime(8);
    pbRuntimeShutdown();
}
