/*
 * A gate made of a lock, a condition variable, an open flag and a count of openings. Both waiting
 * functions end in pass, which sleeps until the flag is set or the count has moved; Unblock
 * changes both under the lock and wakes the sleepers, while Block only clears the flag. Timed
 * waits turn their milliseconds into an absolute deadline first, so that waking early does not
 * extend the wait.
 */
#include "pb/base/sync/pb_barrier.h"
#include <cerrno>
#include <ctime>
#include "pb/sys/pb_lock.h"

[[noreturn]] static void fail(const char* message, int line) { pb___Abort(message, __FILE__, line, nullptr); }

struct PbBarrier : pb::Object<PbBarrier, pb___sort_PB_BARRIER> {
    PbLock lock;  // guards the other fields
    pthread_cond_t opened;
    bool isOpen = false;
    int64_t openings = 0;  // a waiter passes when this has changed, even if isOpen is false again

    PbBarrier() {
        pb___LockInitialize(&lock);
        // The condition variable must use the same clock as deadlineAfter. With the default
        // realtime clock, the deadlines would mean another moment, and setting the system time
        // would shift them.
        pthread_condattr_t monotonic;
        if (pthread_condattr_init(&monotonic) || pthread_condattr_setclock(&monotonic, CLOCK_MONOTONIC) ||
            pthread_cond_init(&opened, &monotonic) || pthread_condattr_destroy(&monotonic))
            fail("cond initialization failed", __LINE__);
    }

    ~PbBarrier() {
        if (pthread_cond_destroy(&opened)) fail("cond destruction failed", __LINE__);
        pb___LockFinalize(&lock);
    }

    // Waits for the next opening. Returns false when the deadline, which may be null, comes first.
    bool pass(const timespec* deadline) {
        pb___LockAcquire(&lock);
        int64_t before = openings;
        // Wake-ups without cause are possible, hence the loop. The count catches a short opening:
        // if it was 4 and an Unblock is followed at once by a Block, the waiter finds isOpen false
        // but the count at 5, and passes.
        while (!isOpen && openings == before) {
            int error = deadline ? pthread_cond_timedwait(&opened, &lock.mutex, deadline)
                                 : pthread_cond_wait(&opened, &lock.mutex);
            // Leaves the loop instead of returning false, because the barrier may have opened
            // while this thread was getting the lock back. The state below decides, not the
            // timeout.
            if (error == ETIMEDOUT) break;
            if (error) fail(deadline ? "failed to wait on condition variable" : "cond wait failed", __LINE__);
        }
        bool hasPassed = isOpen || openings != before;
        pb___LockRelease(&lock);
        return hasPassed;
    }
};

PB_DEFINE_TYPE(PbBarrier, pbBarrier, pb, PB_BARRIER);

New<PbBarrier> pbBarrierCreate(int blocked) {
    Ref<PbBarrier> barrier = pb::make<PbBarrier>();
    barrier->isOpen = !blocked;
    return barrier;
}

int pbBarrierIsBlocked(PbBarrier* barrier) {
    PB_CHECK( barrier );
    pb___LockAcquire(&barrier->lock);
    bool isOpen = barrier->isOpen;
    pb___LockRelease(&barrier->lock);
    return !isOpen;
}

void pbBarrierPass(PbBarrier* barrier) {
    PB_CHECK( barrier );
    barrier->pass(nullptr);
}

static timespec deadlineAfter(int64_t milliseconds) {
    constexpr int64_t nanosecondsPerMillisecond = 1'000'000;
    constexpr int64_t nanosecondsPerSecond = 1'000'000'000;
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    int64_t seconds = now.tv_sec + milliseconds / 1000;
    // The nanoseconds may exceed one second here, and the return carries the excess over, since
    // pthread_cond_timedwait rejects a value of a full second or more. At 10.9 s, 2300 ms give 12
    // s and 1,200,000,000 ns, which becomes 13 s and 200,000,000 ns.
    int64_t nanoseconds = now.tv_nsec + milliseconds % 1000 * nanosecondsPerMillisecond;
    return {seconds + nanoseconds / nanosecondsPerSecond, nanoseconds % nanosecondsPerSecond};
}

int pbBarrierPassTimed(PbBarrier* barrier, int64_t millisec) {
    PB_CHECK( barrier );
    PB_CHECK( millisec == -1 || millisec >= 0 );
    if (millisec == -1) return barrier->pass(nullptr);
    if (millisec == 0) return !pbBarrierIsBlocked(barrier);
    timespec deadline = deadlineAfter(millisec);
    return barrier->pass(&deadline);
}

void pbBarrierBlock(PbBarrier* barrier) {
    PB_CHECK( barrier );
    pb___LockAcquire(&barrier->lock);
    barrier->isOpen = false;
    pb___LockRelease(&barrier->lock);
}

void pbBarrierUnblock(PbBarrier* barrier) {
    PB_CHECK( barrier );
    pb___LockAcquire(&barrier->lock);
    barrier->isOpen = true;
    ++barrier->openings;
    // Wakes every sleeper, since one opening lets all of them through. They cannot leave pass
    // before the lock is released below.
    if (pthread_cond_broadcast(&barrier->opened)) fail("failed to broadcast condition", __LINE__);
    pb___LockRelease(&barrier->lock);
}
