// No other lock is taken inside the monitor of a thread.
#include "pb/exec/pb_thread.h"
#include <pthread.h>
#include <sched.h>
#include <sys/prctl.h>
#include <cerrno>
#include "pb/base/sync/pb_counter.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_exec_block.h"
#include "pb/runtime/pb_runtime_components.h"

struct PbThread : pb::Object<PbThread, pb___sort_PB_THREAD> {
    const Ref<PbString> name;
    const int64_t priority;
    void (*const func)();
    const Ref<PbSignal> end = pbSignalCreate();
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbObj> argument PB_GUARDED_BY(monitor);

    PbThread(PbString* name, int64_t priority, void (*func)(), PbObj* argument)
        : name(name), priority(priority), func(func), argument(argument) {}

    New<PbString> toString() const { return name; }
};

PB_DEFINE_TYPE(PbThread, pbThread, pb, PB_THREAD);

static constinit thread_local PbThread* thisThread = nullptr;

static PbCounter* threadCounter;  // counts the living threads, and one more until shutdown

// Whether new threads ask for real-time scheduling. After the first refusal none does, because those that have it could
// starve the others. The timer thread is the first to ask, and hardly any asks for a higher priority.
static std::atomic<bool> isRealTime;

// The thread that ended last; 0 if there is none. A thread still runs the code of libraries after its function, to free
// what they keep for it, and that must not meet the end of the program.
static std::atomic<pthread_t> lastEnded;

static void replaceLastEnded(pthread_t thread) {
    pthread_t former = lastEnded.exchange(thread);
    if (former) pthread_join(former, nullptr);
}

void pb___ThreadStartup() {
    isRealTime = true;
    threadCounter = pbCounterCreate().obj;
    pbCounterIncrement(threadCounter);
}

void pb___ThreadShutdown() {
    pbCounterDecrement(threadCounter);
    pb::awaitEnd([](int64_t msec) { return pbCounterWaitZeroTimed(threadCounter, msec); });
    replaceLastEnded(0);
    pb::drop(threadCounter);
}

static void runEncapsulated(void* record) {
    Ref<PbThread> thread = New(static_cast<PbThread*>(record));
    PB_CHECK( thread );
    PB_CHECK_AS("thread->fixName", thread->name);
    PB_CHECK_AS("thread->fixThreadFunc", thread->func);
    prctl(PR_SET_NAME, pb::text(thread->name).c_str());
    thisThread = thread;
    thread->func();
    thisThread = nullptr;
    Ref<PbSignal> end = thread->end;
    thread = nullptr;
    pbSignalAssert(end);
}

static void* run(void* record) {
    pb___ExecEncapsulate(runEncapsulated, record);
    replaceLastEnded(pthread_self());
    pbCounterDecrement(threadCounter);  // last: then the runtime may be gone
    return nullptr;
}

struct Attributes {
    pthread_attr_t attr;

    Attributes() {
        if (pthread_attr_init(&attr)) pb___Abort("failed to initialize thread attributes", __FILE__, __LINE__, nullptr);
    }

    Attributes(const Attributes&) = delete;

    ~Attributes() {
        if (pthread_attr_destroy(&attr)) pb___Abort("failed to destroy thread attributes", __FILE__, __LINE__, nullptr);
    }

    void setPriority(int64_t prio) {
        int minPrio = sched_get_priority_min(SCHED_RR);
        int maxPrio = sched_get_priority_max(SCHED_RR);
        if (minPrio == -1 || maxPrio == -1)
            pb___Abort("failed to get scheduling priorities", __FILE__, __LINE__, nullptr);
        PB_CHECK( maxPrio >= minPrio );
        sched_param param = {};
        param.sched_priority = minPrio + int((maxPrio - minPrio) * prio / PB_THREAD_PRIORITY_CRITICAL);
        if (pthread_attr_setschedpolicy(&attr, SCHED_RR) ||
            pthread_attr_setinheritsched(&attr, PTHREAD_EXPLICIT_SCHED) || pthread_attr_setschedparam(&attr, &param))
            pb___Abort("failed to set scheduling parameters", __FILE__, __LINE__, nullptr);
    }
};

New<PbThread> pbThreadTrySpawn(PbString* name, int64_t prio, void (*threadFunc)(), PbObj* argument) {
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    PB_CHECK( PB_THREAD_PRIORITY_OK( prio ) );
    PB_CHECK( threadFunc );
    Ref<PbThread> thread = pb::make<PbThread>(name, prio, threadFunc, argument);

    Attributes realTime;
    Attributes plain;
    realTime.setPriority(prio);
    pthread_t handle;
    pbCounterIncrement(threadCounter);
    PbThread* ownReference = pb::retain<PbThread>(thread);  // the new thread releases it
    int error = isRealTime ? pthread_create(&handle, &realTime.attr, run, ownReference) : EPERM;
    if (error && error != EAGAIN) {  // a lack of threads is no refusal
        isRealTime = false;
        error = pthread_create(&handle, &plain.attr, run, ownReference);
    }
    if (error) {
        pb::release(ownReference);
        pbCounterDecrement(threadCounter);
        return nullptr;
    }
    return thread;
}

New<PbThread> pbThreadThis() { return New(pb::retain(thisThread)); }

New<PbString> pbThreadName(PbThread* thread) {
    PB_CHECK( thread );
    return thread->name;
}

int64_t pbThreadPriority(PbThread* thread) {
    PB_CHECK( thread );
    return thread->priority;
}

New<PbObj> pbThreadArgument(PbThread* thread) {
    PB_CHECK( thread );
    pb::Guard guard(thread->monitor);
    return thread->argument;
}

New<PbObj> pbThreadUnlatchArgument(PbThread* thread) {
    PB_CHECK( thread );
    pb::Guard guard(thread->monitor);
    return std::move(thread->argument);
}

PB_EVENT(pbThread, thread, End, end);

void pbThreadJoin(PbThread* thread) {
    PB_CHECK( thread );
    pb___ExecCheckEncapsulated();
    pbSignalWait(thread->end);
}
