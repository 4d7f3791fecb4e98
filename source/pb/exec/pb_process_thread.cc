// The queue of a worker needs no lock. The mutex guards its sleep: who makes an empty queue non-empty, or halts the
// worker, takes it before the wake-up, so that this can't fall between the worker's last look and its sleep. No other
// lock is taken inside it. A worker that can watch descriptors sleeps in its poller instead.
#include "pb/exec/pb_process_thread.h"
#include <pthread.h>
#include <atomic>
#include <utility>
#include "pb/base/text/pb_name.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_thread.h"
#include "pb/sys/pb_unique.h"

struct PbProcessThread : pb::Object<PbProcessThread, pb___sort_PB___PROCESS_THREAD> {
    Ref<PbThread> isThread;
    pthread_mutex_t isMutex = PTHREAD_MUTEX_INITIALIZER;
    pthread_cond_t isCond = PTHREAD_COND_INITIALIZER;
    Ref<PbString> name;
    int64_t priority = PB_THREAD_PRIORITY_NORMAL;
    int64_t domainToken = PB___UNIQUE_INVALID;
    std::atomic<bool> extHalt = false;
    std::atomic<PbExecListItem*> newest = nullptr;  // scheduled from elsewhere, each linked to the next older one
    std::atomic<pb::Poller*> poller = nullptr;      // made once, under the mutex

    bool hasWork() const { return newest || extHalt; }

    ~PbProcessThread() {
        delete poller;
        PbProcessThread* thread = this;
        Ref<PbThread> thisThread = pbThreadThis();
        PB_CHECK( !thread->isThread || thread->isThread == thisThread || pbThreadEnd( thread->isThread ) );
        PB_CHECK( !thread->newest );
        PB_CHECK( !pthread_cond_destroy( &thread->isCond ) );
        PB_CHECK( !pthread_mutex_destroy( &thread->isMutex ) );
    }
};

PB_DEFINE_TYPE(PbProcessThread, pb___ProcessThread, pb, PB___PROCESS_THREAD);

[[gnu::tls_model("initial-exec")]] static constinit thread_local PbProcessThread* thisWorker;

static void sleep(PbProcessThread* thread) {
    if (pb::Poller* poller = thread->poller) {
        poller->sleep([thread] { return thread->hasWork(); });
        return;
    }
    PB_CHECK( !pthread_mutex_lock( &thread->isMutex ) );
    if (!thread->hasWork() && !thread->poller) PB_CHECK( !pthread_cond_wait( &thread->isCond, &thread->isMutex ) );
    PB_CHECK( !pthread_mutex_unlock( &thread->isMutex ) );
}

static void wake(PbProcessThread* thread) {
    if (pb::Poller* poller = thread->poller) {
        poller->interrupt();
        return;
    }
    PB_CHECK( !pthread_mutex_lock( &thread->isMutex ) );
    PB_CHECK( !pthread_mutex_unlock( &thread->isMutex ) );
    PB_CHECK( !pthread_cond_broadcast( &thread->isCond ) );
}

static void takeScheduled(PbProcessThread* thread, PbExecList* batch) {
    PbExecListItem* oldest = nullptr;
    for (PbExecListItem* item = thread->newest.exchange(nullptr); item;) {
        PbExecListItem* older = std::exchange(item->next, oldest);
        oldest = std::exchange(item, older);
    }
    while (oldest) {
        PbExecListItem* item = oldest;
        oldest = std::exchange(item->next, nullptr);
        pb___ExecListAppendItem(batch, item);
    }
}

// What a run schedules on its own thread comes next, before the rest of the batch. After so many runs in a row it goes
// behind all others that wait, or a process that never rests would keep them waiting for ever.
constexpr int runsInRow = 64;

// A busy worker looks at its descriptors after so many runs.
constexpr int runsBetweenPolls = 16;

static void pb___ProcessThreadFunc() {
    Ref<PbThread> thisThread = pbThreadThis();
    Ref<PbProcessThread> thread = New(pb___ProcessThreadFrom(pbThreadUnlatchArgument(thisThread).obj));
    PbExecList& queue = pb___exec_block.processQueue;
    PbExecList batch = {};
    pb___exec_block.processDomainToken = thread->domainToken;
    thisWorker = thread;
    for (int runs = 0, runsSincePoll = 0;;) {
        if (queue.first && runs++ < runsInRow) {
            pb___ProcessExecute(queue.first->owner);
            if (++runsSincePoll < runsBetweenPolls) continue;
            runsSincePoll = 0;
            if (pb::Poller* poller = thread->poller) poller->poll();
            continue;
        }
        runs = 0;
        if (queue.first || !batch.first) takeScheduled(thread, &batch);
        pb___ExecListAppendList(&batch, &queue);
        if (batch.first) {
            pb___ExecListAppendItem(&queue, pb___ExecListRemoveFirstItem(&batch));
            continue;
        }
        if (thread->extHalt) break;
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
    thread->isThread = pbThreadTrySpawn(name, threadPriority, pb___ProcessThreadFunc, pb___ProcessThreadObj(thread));
    return thread->isThread ? thread : nullptr;
}

void pb___ProcessThreadHalt(PbProcessThread* thread) {
    PB_CHECK( thread );
    PB_CHECK( !thread->extHalt );
    thread->extHalt = true;
    wake(thread);
    if (thread->isThread != Ref(pbThreadThis())) pbThreadJoin(thread->isThread);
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
    PB_CHECK( !pthread_mutex_lock( &thread->isMutex ) );
    if (!thread->poller) thread->poller = pb::Poller::tryCreate().release();
    PB_CHECK( !pthread_mutex_unlock( &thread->isMutex ) );
    PB_CHECK( !pthread_cond_broadcast( &thread->isCond ) );  // so that it goes on to sleep in the poller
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
