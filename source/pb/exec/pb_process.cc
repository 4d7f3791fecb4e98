// The worker's mutex guards its queue and the flags of all processes. No other lock is taken inside it.
#include "pb/exec/pb_process.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

struct PbProcess : pb::Object<PbProcess, pb___sort_PB_PROCESS> {
    void (*func)(PbObj*) = nullptr;
    Ref<PbObj> argument;
    bool isQueued = false;
    bool isHalted = false;
};
PB_DEFINE_TYPE(PbProcess, pbProcess, pb, PB_PROCESS);

// One thread runs all processes.
struct Worker {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<Ref<PbProcess>> queue;
    bool isEnding = false;
    std::thread thread{&Worker::run, this};

    void run() {
        for (;;) {
            Ref<PbProcess> process;  // released after the lock
            std::unique_lock lock(mutex);
            changed.wait(lock, [this] { return isEnding || !queue.empty(); });
            if (queue.empty()) return;
            process = std::move(queue.front());
            queue.pop_front();
            process->isQueued = false;
            bool isHalted = process->isHalted;
            lock.unlock();
            if (isHalted) process->argument = nullptr;
            else process->func(process->argument);
        }
    }
    void schedule(PbProcess* process) {
        if (!std::exchange(process->isQueued, true)) queue.push_back(process);
        changed.notify_one();
    }
};
static Worker* const worker = new Worker;

New<PbProcess> pb___ProcessCreate(int64_t, void (*processFunc)(PbObj*), PbObj* argument, const char*) {
    PB_CHECK( processFunc );
    Ref<PbProcess> process = pb::make<PbProcess>();
    process->func = processFunc;
    process->argument = argument;
    return process;
}
void pbProcessSchedule(PbProcess* process) {
    PB_CHECK( process );
    std::lock_guard lock(worker->mutex);
    worker->schedule(process);
}
void pbProcessHalt(PbProcess* process) {
    PB_CHECK( process );
    std::lock_guard lock(worker->mutex);
    process->isHalted = true;
    worker->schedule(process);  // to let go of the argument
}
