#include "pb/base/sync/pb_held_lock.h"
#include <memory>
#include <vector>
#include "pb/base/sync/pb_monitor.h"

// Work that waits until the thread has left its last lock.
struct Later {
    void (*func)(PbObj*);
    Ref<PbObj> obj;
};

// What a thread knows about the locks that it holds.
struct Holder {
    pid_t id = 0;  // until the thread takes its first lock
    int locks = 0;
    std::vector<Later>* later = nullptr;
};

[[gnu::tls_model("initial-exec")]] static constinit thread_local Holder self;

bool pb::HeldLock::isHeldByThisThread() const {
    return self.locks > 0 && holder.load(std::memory_order_relaxed) == self.id;
}

void pb::HeldLock::lock() {
    PB_CHECK( !isHeldByThisThread() );
    if (self.id == 0) self.id = gettid();
    mutex.lock();
    holder.store(self.id, std::memory_order_relaxed);
    ++self.locks;
}

[[gnu::noinline]] static void doLater() {
    std::unique_ptr<std::vector<Later>> all(std::exchange(self.later, nullptr));
    for (Later& later : *all)
        if (later.func) later.func(later.obj);
}

void pb::HeldLock::unlock() {
    holder.store(0, std::memory_order_relaxed);
    mutex.unlock();  // from here on another thread may free this lock
    if (--self.locks == 0 && self.later) doLater();
}

// Releases a reference and returns true, unless it is the last one.
static bool releaseShared(PbObj* obj) {
    int64_t count = obj->retainCount;
    while (count > 1 && !obj->retainCount.compare_exchange_weak(count, count - 1)) {
    }
    return count > 1;
}

void pb___MonitorAfterLast(void (*func)(PbObj*), PbObj* obj) {
    // A release that frees nothing need not wait.
    if (!func && (!pb::isCounted(obj) || releaseShared(obj))) return;

    Later later = {func, New(obj)};
    if (!self.locks) {
        if (func) func(obj);
        return;
    }
    if (!self.later) self.later = new std::vector<Later>;
    self.later->push_back(std::move(later));
}
