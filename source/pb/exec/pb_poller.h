// The descriptors that one worker waits for, besides its processes. When a worker watches a socket itself, it can run
// the process that reads it without another thread being woken.
//
// Any thread may add, remove and interrupt. Only the worker calls poll and sleep, and the callbacks run there.
#pragma once
#include <atomic>
#include <memory>
#include <vector>
#include "pb/object/pb_object.h"
#include "pb/sys/pb_small_mutex.h"

// Called with the object that was added with the descriptor, and the EPOLL* bits of what has happened.
using PbPollFunc = void (*)(PbObj* obj, uint32_t events);

namespace pb {
class Poller {
    struct Entry {
        PbPollFunc func = nullptr;
        Ref<PbObj> obj;
        int64_t ticket = -1;  // the index of the entry, and above it a count of its uses
    };

    const int epoll;
    const int wakeUp;  // an eventfd
    std::atomic<bool> isAsleep = false;
    SmallMutex mutex;  // no other lock is taken inside it, and no object is freed
    std::vector<Entry> entries PB_GUARDED_BY(mutex);

    // For each entry that is not in use, the ticket of its next use.
    std::vector<int64_t> freeTickets PB_GUARDED_BY(mutex);

    Poller();
    Entry entryOf(int64_t ticket);
    void tellEvents(int timeout);  // in milliseconds; -1 waits without limit

public:
    static std::unique_ptr<Poller> tryCreate();  // null when there are no descriptors for it
    ~Poller();

    // Watches the descriptor for the EPOLL* events, and holds the object until it is removed. Returns the ticket that
    // remove needs, or -1 when the system refuses.
    int64_t tryAdd(int descriptor, uint32_t events, PbPollFunc func, PbObj* obj);

    // Once for each ticket. Does not wait: the callback may still come once, for an event that the worker has fetched
    // already.
    void remove(int descriptor, int64_t ticket);

    // Runs the callbacks for what has happened, without waiting.
    void poll() { tellEvents(0); }

    // Waits for events and runs their callbacks, unless hasWork() is true. Whoever makes that true calls interrupt
    // afterwards.
    void sleep(auto hasWork) {
        isAsleep = true;
        if (hasWork()) isAsleep = false;
        else tellEvents(-1);
    }

    // Ends the worker's sleep, if it is asleep.
    void interrupt();
};
}  // namespace pb
