// The queue of a worker needs no lock. The mutex guards only its sleep. A thread that adds to an empty queue, or halts
// the worker, takes the mutex before it wakes the worker, so the wake-up can't fall between the worker's last look for
// work and its sleep. No other lock is taken inside it. A worker that can watch descriptors sleeps in its poller
// instead.
#include "pb/exec/pb_process_thread.h"
#include <pthread.h>
#include <atomic>
#include <utility>
#include "pb/base/text/pb_name.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_thread.h"
#include "pb/sys/pb_unique.h"

struct PbProcessThread : pb::Object<PbProcessThread, pb___sort_PB___PROCESS_THREAD> {
    Ref<PbThread> runner;
    pthread_mutex_t mutex = PTHREAD_MUTEX_INITIALIZER;
    pthread_cond_t wakeUp = PTHREAD_COND_INITIALIZER;
    Ref<PbString> name;
    int64_t priority = PB_THREAD_PRIORITY_NORMAL;
    int64_t domainToken = PB___UNIQUE_INVALID;
    std::atomic<bool> isHalted = false;
    std::atomic<PbExecListItem*> newest = nullptr;  // a stack of scheduled processes, linked by next
    std::atomic<pb::Poller*> poller = nullptr;      // made once, under the mutex

    bool hasWork() const { return newest || isHalted; }

    void lock() { PB_CHECK_AS("!pthread_mutex_lock( &thread->isMutex )", !pthread_mutex_lock(&mutex)); }

    void unlock() { PB_CHECK_AS("!pthread_mutex_unlock( &thread->isMutex )", !pthread_mutex_unlock(&mutex)); }

    void wait() {
        PB_CHECK_AS("!pthread_cond_wait( &thread->isCond, &thread->isMutex )", !pthread_cond_wait(&wakeUp, &mutex));
    }

    void notify() { PB_CHECK_AS("!pthread_cond_broadcast( &thread->isCond )", !pthread_cond_broadcast(&wakeUp)); }

    ~PbProcessThread() {
        delete poller;
        Ref<PbThread> caller = pbThreadThis();
        PB_CHECK_AS("!thread->isThread || thread->isThread == thisThread || pbThreadEnd( thread->isThread )",
                    !runner || runner == caller || pbThreadEnd(runner));
        PB_CHECK_AS("!thread->newest", !newest);
        PB_CHECK_AS("!pthread_cond_destroy( &thread->isCond )", !pthread_cond_destroy(&wakeUp));
        PB_CHECK_AS("!pthread_mutex_destroy( &thread->isMutex )", !pthread_mutex_destroy(&mutex));
    }
};

PB_DEFINE_TYPE(PbProcessThread, pb___ProcessThread, pb, PB___PROCESS_THREAD);

[[gnu::tls_model("initial-exec")]] static constinit thread_local PbProcessThread* thisWorker;

static void sleep(PbProcessThread* thread) {
    if (pb::Poller* poller = thread->poller) {
        poller->sleep([thread] { return thread->hasWork(); });
        return;
    }
    thread->lock();
    if (!thread->hasWork() && !thread->poller) thread->wait();
    thread->unlock();
}

static void wake(PbProcessThread* thread) {
    if (pb::Poller* poller = thread->poller) {
        poller->interrupt();
        return;
    }
    thread->lock();  // waits until a worker that has found no work is asleep
    thread->unlock();
    thread->notify();
}

// Empties the stack of scheduled processes, and appends them to the batch in the order in which they came.
static void takeScheduled(PbProcessThread* thread, PbExecList* batch) {
    PbExecListItem* newest = thread->newest.exchange(nullptr);
    PbExecListItem* oldest = nullptr;
    while (newest) {  // reverses the links
        PbExecListItem* item = newest;
        newest = item->next;
        item->next = oldest;
        oldest = item;
    }
    while (oldest) {
        PbExecListItem* item = oldest;
        oldest = std::exchange(item->next, nullptr);
        pb___ExecListAppendItem(batch, item);
    }
}

// With the trail optimization, a process that a run schedules comes next, before the rest of the batch. After this many
// runs in a row it goes behind all that wait; otherwise a process that never rests would starve them.
constexpr int runsInRow = 64;

// A busy worker looks at its descriptors after so many runs.
constexpr int runsBetweenPolls = 16;

static void work() {
    Ref<PbThread> thisThread = pbThreadThis();
    Ref<PbProcessThread> thread = pb::from<PbProcessThread>(pbThreadUnlatchArgument(thisThread));
    PbExecList& queue = pb___exec_block.processQueue;  // runs next
    PbExecList batch = {};                             // runs after that
    pb___exec_block.processDomainToken = thread->domainToken;
    thisWorker = thread;

    int runs = 0;
    int runsSincePoll = 0;
    for (;;) {
        if (queue.first && runs < runsInRow) {
            ++runs;
            pb___ProcessExecute(queue.first->owner);
            if (++runsSincePoll < runsBetweenPolls) continue;
            runsSincePoll = 0;
            if (pb::Poller* poller = thread->poller) poller->poll();
            continue;
        }

        // The queue is empty, or has had its turn. The first process of the batch comes next.
        runs = 0;
        if (queue.first || !batch.first) takeScheduled(thread, &batch);
        pb___ExecListAppendList(&batch, &queue);
        if (batch.first) {
            pb___ExecListAppendItem(&queue, pb___ExecListRemoveFirstItem(&batch));
            continue;
        }

        if (thread->isHalted) break;
        sleep(thread);
        runsSincePoll = 0;
    }
    thisWorker = nullptr;
    pb___exec_block.processDomainToken = PB___UNIQUE_INVALID;
}

New<PbProcessThread> pb___ProcessThreadTryCreate(PbString* name, int64_t threadPriority, int64_t domainToken) {
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    PB_CHECK( PB_THREAD_PRIORITY_OK( threadPriority ) );
    PB_CHECK( PB___UNIQUE_OK( domainToken ) );
    Ref<PbProcessThread> thread = pb::make<PbProcessThread>();
    thread->name = name;
    thread->priority = threadPriority;
    thread->domainToken = domainToken;
    thread->runner = pbThreadTrySpawn(name, threadPriority, work, pb___ProcessThreadObj(thread));
    return thread->runner ? thread : nullptr;
}

void pb___ProcessThreadHalt(PbProcessThread* thread) {
    PB_CHECK( thread );
    PB_CHECK_AS("!thread->extHalt", !thread->isHalted);
    thread->isHalted = true;
    wake(thread);
    if (thread->runner == Ref(pbThreadThis())) return;
    // Any thread may free a domain, but only one that is encapsulated may join.
    pb___ExecEncapsulate([](void* runner) { pbThreadJoin(static_cast<PbThread*>(runner)); }, thread->runner);
}

void pb___ProcessThreadScheduleProcess(PbProcessThread* thread, PbExecListItem* item) {
    PB_CHECK( thread );
    PB_CHECK( item );
    PbExecListItem* before = thread->newest;
    do item->next = before;
    while (!thread->newest.compare_exchange_weak(before, item));
    if (!before) wake(thread);
}

int pb___ProcessThreadTryEnableWatching(PbProcessThread* thread) {
    PB_CHECK( thread );
    thread->lock();
    if (!thread->poller) thread->poller = pb::Poller::tryCreate().release();
    thread->unlock();
    thread->notify();  // so that it goes on to sleep in the poller
    return thread->poller != nullptr;
}

PbProcessThread* pb___ProcessThreadThisIfWatching() { return thisWorker && thisWorker->poller ? thisWorker : nullptr; }

static pb::Poller* pollerOf(PbProcessThread* thread) {
    PB_CHECK( thread );
    PB_CHECK( thread->poller );
    return thread->poller;
}

int64_t pb___ProcessThreadTryWatch(PbProcessThread* thread, int descriptor, uint32_t events, PbPollFunc func,
                                   PbObj* obj) {
    PB_CHECK( func );
    return pollerOf(thread)->tryAdd(descriptor, events, func, obj);
}

void pb___ProcessThreadUnwatch(PbProcessThread* thread, int descriptor, int64_t ticket) {
    pollerOf(thread)->remove(descriptor, ticket);
}
