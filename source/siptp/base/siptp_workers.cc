// The mutex of an inbox guards its tasks. No other lock is taken inside it.
#include "siptp/base/siptp_workers.h"
#include <algorithm>
#include <mutex>
#include <vector>
#include "pb/pb.h"

namespace {
struct alignas(64) Inbox {
    std::mutex mutex;
    std::vector<std::function<void()>> tasks;

    // What follows has a cache line of its own, away from what other threads write. Otherwise a message over TCP costs
    // a tenth more.
    alignas(64) Ref<PbProcess> process;

    // The two lists take turns and keep their memory. A block that one thread allocates and another frees ends up in
    // the cache of that one's allocator, where each use of it waits for the first thread's core.
    std::vector<std::function<void()>> taken;

    // Returns whether there were any.
    bool runTasks() {
        {
            std::lock_guard lock(mutex);
            taken.swap(tasks);
        }
        for (auto& task : taken) task();
        bool wereAny = !taken.empty();
        taken.clear();
        return wereAny;
    }
};

struct Workers {
    Ref<PbProcessDomain> domain = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
    std::vector<Inbox> inboxes = std::vector<Inbox>(size_t(pb___ProcessSystemWorkerCount()));
    alignas(64) std::atomic<uint32_t> turn = 0;
};
}  // namespace

static Workers* workers;

static void runOwnTasks(PbObj*) { workers->inboxes[size_t(pb___ProcessSystemThisWorker())].runTasks(); }

void siptp::startWorkers() {
    workers = new Workers;
    int64_t worker = 0;
    for (Inbox& inbox : workers->inboxes)
        inbox.process = siptp::createProcessOn(worker++, runOwnTasks, nullptr, "siptp___WorkersProcessFunc");
}

void siptp::stopWorkers() {
    for (Inbox& inbox : workers->inboxes) pbProcessHalt(inbox.process);
    for (Inbox& inbox : workers->inboxes) pb___ProcessEndWait(inbox.process);
    // Datagrams whose messages have ended may still wait to be sent.
    while (std::ranges::any_of(workers->inboxes, &Inbox::runTasks)) {
    }
    delete workers;
}

int64_t siptp::nextWorker(int64_t avoided) {
    int64_t turn = workers->turn++;
    int64_t count = std::ssize(workers->inboxes);
    if (avoided == noWorker || count == 1) return turn % count;
    return (avoided + 1 + turn % (count - 1)) % count;
}

New<PbProcess> siptp::createProcessOn(int64_t worker, void (*func)(PbObj*), PbObj* argument, const char* name) {
    return pb___ProcessCreateOnThread(workers->domain, worker, func, argument, name);
}

void siptp::runOn(int64_t worker, std::function<void()> task) {
    Inbox& inbox = workers->inboxes[size_t(worker)];
    {
        std::lock_guard lock(inbox.mutex);
        inbox.tasks.push_back(std::move(task));
    }
    pbProcessSchedule(inbox.process);
}
