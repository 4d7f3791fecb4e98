// The mutex inside monitors, regions, signals, alerts, signalables and alertables. It knows which thread holds it, and
// each thread counts how many it holds, so that pb___MonitorAfterLast can put work off until that count is 0. For use
// inside module pb.
//
// Only these locks are counted. pb::replace and pb::renew know nothing of a pb::SmallMutex or std::mutex: under one
// they release and assert at once.
#pragma once
#include <atomic>
#include "pb/sys/pb_small_mutex.h"

namespace pb {
class PB___LOCK_RULE(capability("mutex")) HeldLock {
    SmallMutex mutex;
    std::atomic<pid_t> holder = 0;  // the id of a thread, or 0

public:
    // The first ends the process if the thread holds the lock already. If it is the thread's last one, the second does
    // the work that was put off.
    void lock() PB___LOCK_RULE(acquire_capability());
    void unlock() PB___LOCK_RULE(release_capability());
    bool isHeldByThisThread() const;
};
}  // namespace pb
