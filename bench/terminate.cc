// What a terminate control costs, of which every flow has one: time and memory, with 100,000 alive.
#include <malloc.h>
#include <chrono>
#include <cstdio>
#include <thread>
#include <vector>
#include "cs/cs.h"
#include "pb/pb.h"

constexpr int total = 100'000;

static void makeAndFree(int count) {
    std::vector<Ref<CsControlTerminate>> controls(count);
    for (int round = 0; round < 5; ++round)
        for (auto& control : controls) control = csControlTerminateCreate(nullptr);
}

static void measureMemory() {
    std::vector<Ref<CsControlTerminate>> controls(total);
    size_t before = mallinfo2().uordblks;
    for (auto& control : controls) control = csControlTerminateCreate(nullptr);
    printf("%zu bytes each\n", (mallinfo2().uordblks - before) / total);
}

static void measureTime(int threadCount) {
    auto begin = std::chrono::steady_clock::now();
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < threadCount; ++i) threads.emplace_back(makeAndFree, total / threadCount);
    }
    std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - begin;
    printf("%d threads: made and freed in %.2f us on each\n", threadCount, time.count() * threadCount / (5 * total));
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    if (!pbRuntimeTryLoadModulesCstr("cs", -1)) return 1;
    measureMemory();
    measureTime(1);
    measureTime(8);
    pbRuntimeShutdown();
}
