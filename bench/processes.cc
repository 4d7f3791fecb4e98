// How many process runs 8 workers do in a second, beside tasks in a plain thread pool of that size, and what idle
// processes cost.
#include <sys/resource.h>
#include <unistd.h>
#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>
#include "measure.h"
#include "pb/pb.h"

// Small tasks that renew themselves for one second are counted, first as pb processes linked into
// rings, then as functions in a plain pool with one locked queue. measure() clears isOver, starts
// the work, sleeps, sets the flag and lets the caller's end() stop and count. run() and
// Pool::work() watch that flag, so it has to be set before anything waits for them to finish.
constexpr int workers = 8;
static std::atomic<bool> isOver;

// In a ring each process schedules the next one; alone it schedules itself.
extern "C" {
PB_TYPE(BenchNode, benchNode, bench, BENCH_NODE);
}
PB_MODULE(bench, "Benchmark", "1.0", "pb", "");

// next is a plain pointer that keeps nothing alive, so the nodes must hold their process
// references until all processes have ended. runs is not atomic and is added up only after that.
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

// Millions of runs a second, which end() counts.
static double measure(const std::function<void()>& begin, const std::function<int64_t()>& end) {
    isOver = false;
    double seconds = bench::seconds([&] {
        begin();
        sleep(1);
        isOver = true;
    });
    // The clock has stopped before end() halts and joins, so that is not part of the time:
    // 5,000,000 runs in 1 s give 5.0.
    return double(end()) / seconds / 1e6;
}

static void measureRings(PbProcessDomain* dom, size_t rings, size_t length) {
    std::vector<Ref<BenchNode>> nodes(rings * length);
    for (Ref<BenchNode>& node : nodes) {
        node = pb::make<BenchNode>();
        node->process = pb___ProcessCreateWithDomain(dom, run, benchNodeObj(node), "bench");
    }
    // The last of a ring points back to its first: with length 9, node 7 gets 8, node 8 gets 8 + 1
    // - 9 = 0, and node 17 gets 9. With length 1 each node gets itself.
    for (size_t i = 0; i < nodes.size(); ++i)
        nodes[i]->next = nodes[i % length < length - 1 ? i + 1 : i + 1 - length]->process;
    double millions = measure(
        [&] {
            for (size_t ring = 0; ring < rings; ++ring) pbProcessSchedule(nodes[ring * length]->process);
        },
        [&] {
            int64_t runs = 0;
            // All are halted and have ended before runs is read and the references go, since a
            // process may still schedule its neighbour until then.
            for (BenchNode* node : nodes) pbProcessHalt(node->process);
            for (BenchNode* node : nodes) pb___ProcessEndWait(node->process);
            for (BenchNode* node : nodes) runs += node->runs;
            for (BenchNode* node : nodes) node->process = nullptr;
            return runs;
        });
    printf("    %5zu rings of %3zu processes: %6.2f million runs a second\n", rings, length, millions);
}

static void measureIdle(PbProcessDomain* dom, int count) {
    std::vector<Ref<PbProcess>> processes;
    // These are never scheduled, so run() does not meet the null object.
    for (int i = 0; i < count; ++i) processes.push_back(pb___ProcessCreateWithDomain(dom, run, nullptr, "idle"));
    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    sleep(1);
    getrusage(RUSAGE_SELF, &after);
    printf("%d idle processes: threads woke up %ld times in a second, once to print this\n", count,
           after.ru_nvcsw - before.ru_nvcsw);
}

// One queue for all threads, whose tasks post themselves again.
struct Pool {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<void()>> tasks;
    std::atomic<int64_t> runs = 0;
    std::vector<std::jthread> threads;

    void post(std::function<void()> task) {
        {
            std::lock_guard guard(mutex);
            tasks.push_back(std::move(task));
        }
        changed.notify_one();
    }

    void work() {
        int64_t own = 0;
        for (std::unique_lock guard(mutex); !isOver; guard.lock()) {
            // Nothing wakes the threads at the end. With 1000 tasks and 8 workers that each hold
            // at most one, at least 992 are queued, so nobody stays here.
            changed.wait(guard, [this] { return !tasks.empty(); });
            // The task is moved out and the lock released before the call, because the task posts
            // itself again and post() takes the same mutex.
            auto task = std::move(tasks.front());
            tasks.pop_front();
            guard.unlock();
            task();
            ++own;
        }
        runs += own;
    }
};

static void measurePool(int count) {
    Pool pool;
    // Every queued copy refers to again and pool, so both must outlive the threads.
    std::function<void()> again = [&] { pool.post(again); };
    double millions = measure(
        [&] {
            for (int i = 0; i < count; ++i) again();
            for (int i = 0; i < workers; ++i) pool.threads.emplace_back([&] { pool.work(); });
        },
        [&] {
            // Destroying a jthread joins it, so each worker has added its own count before runs is
            // loaded.
            pool.threads.clear();
            return pool.runs.load();
        });
    printf("%d tasks in a plain thread pool: %.2f million runs a second\n", count, millions);
}

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    for (bool trail : {false, true}) {
        Ref<PbProcessDomain> dom =
            pbProcessDomainTryCreateWithFallback(Ref(pbProcessDomainOptionsCreate()), Ref(pb::string("BENCH")), workers,
                                                 PB_THREAD_PRIORITY_NORMAL, trail, false);
        puts(trail ? "what a process schedules runs next on the same worker" : "each process has its worker");
        measureRings(dom, 1000, 1);
        measureRings(dom, 10000, 9);  // so that the rings begin on all workers
        measureRings(dom, 1000, 9);
        measureRings(dom, 64, 99);
        if (!trail) measureIdle(dom, 100'000);
    }
    measurePool(1000);
    pbRuntimeShutdown();
}
