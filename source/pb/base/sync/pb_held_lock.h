// The lock inside monitors, regions, signals, alerts and their targets. It knows the thread that holds it, and each
// thread counts those that it holds: see pb___MonitorAfterLast.
//
// Only these locks are counted. pb::replace and pb::renew wait until the thread has left its last monitor or region,
// but they know nothing of a std::mutex: under one they release and assert at once.
#pragma once
#include <atomic>
#include "pb/sys/pb_lock.h"

namespace pb {
struct Holder;

class HeldLock {
    std::atomic<Holder*> holder = nullptr;
    PbLock mutex;

public:
    HeldLock() { pb___LockInitialize(&mutex); }

    HeldLock(const HeldLock&) = delete;

    ~HeldLock() { pb___LockFinalize(&mutex); }

    void lock();
    void unlock();
    explicit operator bool() const;  // whether this thread holds it
};
}  // namespace pb
