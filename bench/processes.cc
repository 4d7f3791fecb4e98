// How many process runs 8 workers do in a second, beside tasks posted to a plain pool of as many threads; and what
// idle processes cost.
#include <sys/resource.h>
#include <unistd.h>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>
#include "pb/pb.h"

constexpr int workers = 8;
static std::atomic<bool> isOver;

// In a ring each process wakes the next one. A ring of one process wakes itself.
extern "C" {
PB_TYPE(BenchNode, benchNode, bench, BENCH_NODE);
}
PB_MODULE(bench, "Benchmark", "1.0", "pb", "");
struct BenchNode : pb::Object<BenchNode, bench___sort_BENCH_NODE> {
    Ref<PbProcess> process;
    PbProcess* next = nullptr;
    int64_t runs = 0;
};
PB_DEFINE_TYPE(BenchNode, benchNode, bench, BENCH_NODE);

static void run(PbObj* obj) {
    BenchNode* node = benchNodeFrom(obj);
    ++node->runs;
    if (!isOver.load(std::memory_order_relaxed)) pbProcessSchedule(node->next);
}

static double seconds(std::chrono::steady_clock::time_point begin) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}
static void measureProcesses(PbProcessDomain* domain, int rings, int length) {
    std::vector<Ref<BenchNode>> nodes;
    for (int i = 0; i < rings * length; ++i) {
        Ref<BenchNode> node = pb::make<BenchNode>();
        node->process = pb___ProcessCreateWithDomain(domain, run, benchNodeObj(node), "bench");
        nodes.push_back(node);
    }
    for (int i = 0; i < rings * length; ++i)
        nodes[i]->next = nodes[i % length == length - 1 ? i + 1 - length : i + 1]->process;
    isOver = false;
    auto begin = std::chrono::steady_clock::now();
    for (int ring = 0; ring < rings; ++ring) pbProcessSchedule(nodes[ring * length]->process);
    sleep(1);
    isOver = true;
    double time = seconds(begin);
    int64_t runs = 0;
    for (BenchNode* node : nodes) pbProcessHalt(node->process);
    for (BenchNode* node : nodes) pb___ProcessEndWait(node->process);
    for (BenchNode* node : nodes) runs += node->runs;
    for (BenchNode* node : nodes) node->process = nullptr;
    printf("%5d rings of %4d processes: %6.2f million runs a second\n", rings, length, runs / time / 1e6);
}

struct Pool {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<void()>> tasks;
    std::vector<std::jthread> threads;
    void post(std::function<void()> task) {
        {
            std::lock_guard guard(mutex);
            tasks.push_back(std::move(task));
        }
        changed.notify_one();
    }
    void run() {
        for (;;) {
            std::unique_lock guard(mutex);
            changed.wait(guard, [this] { return isOver || !tasks.empty(); });
            if (isOver) return;
            auto task = std::move(tasks.front());
            tasks.pop_front();
            guard.unlock();
            task();
        }
    }
};
static void measurePool(int rings) {
    isOver = false;
    Pool pool;
    std::vector<int64_t> runs(rings * 8);  // a cache line for each
    std::function<void(int)> again = [&](int ring) {
        ++runs[ring * 8];
        pool.post([&again, ring] { again(ring); });
    };
    auto begin = std::chrono::steady_clock::now();
    for (int ring = 0; ring < rings; ++ring) again(ring);
    for (int i = 0; i < workers; ++i) pool.threads.emplace_back([&pool] { pool.run(); });
    sleep(1);
    isOver = true;
    pool.changed.notify_all();
    pool.threads.clear();
    int64_t sum = 0;
    for (int64_t count : runs) sum += count;
    printf("%5d tasks in a plain thread pool: %5.2f million runs a second\n", rings, sum / seconds(begin) / 1e6);
}

static void measureIdle(PbProcessDomain* domain, int count) {
    std::vector<Ref<PbProcess>> processes;
    auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < count; ++i) processes.push_back(pb___ProcessCreateWithDomain(domain, run, nullptr, "idle"));
    double each = seconds(begin) / count;
    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    sleep(1);
    getrusage(RUSAGE_SELF, &after);
    printf("%d idle processes: made in %.2f µs each, then %ld context switches and %ld µs in a second\n", count,
           each * 1e6, after.ru_nvcsw - before.ru_nvcsw, after.ru_utime.tv_usec - before.ru_utime.tv_usec);
}

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    for (bool trail : {false, true}) {
        Ref<PbProcessDomain> domain =
            pbProcessDomainTryCreateWithFallback(Ref(pbProcessDomainOptionsCreate()), Ref(pb::string("BENCH")), workers,
                                                 PB_THREAD_PRIORITY_NORMAL, trail, false);
        puts(trail ? "with trail optimisation" : "without trail optimisation");
        measureProcesses(domain, 1000, 1);
        measureProcesses(domain, 1000, 10);
        measureProcesses(domain, 64, 100);
        measureProcesses(domain, 1, 100);
        if (!trail) measureIdle(domain, 100'000);
    }
    measurePool(1000);
    pbRuntimeShutdown();
}
