// The descriptors that one worker waits for, beside its processes. A worker that watches a descriptor itself runs the
// process that reads it without any other thread being woken. Any thread may add, remove and interrupt; only the worker
// polls.
#pragma once
#include <atomic>
#include <memory>
#include <mutex>
#include <unordered_map>
#include "pb/object/pb_object.h"

// Gets the object that was added with the descriptor, and the EPOLL* bits of what happened.
using PbPollFunc = void (*)(PbObj* obj, uint32_t events);

namespace pb {
class Poller {
    struct Entry {
        PbPollFunc func = nullptr;
        Ref<PbObj> obj;
    };

    const int epoll;
    const int wakeUp;  // an eventfd
    std::atomic<bool> isAsleep = false;
    std::mutex mutex;  // guards the next two; no other lock is taken inside it, and nothing is freed
    std::unordered_map<int64_t, Entry> entries;
    int64_t lastTicket = 0;

    Poller();
    void tellEvents(int timeout);

public:
    static std::unique_ptr<Poller> tryCreate();  // null when there are no descriptors for it
    ~Poller();

    // Holds the object until the descriptor is removed. Returns the ticket for that, or -1 when the system refuses.
    int64_t tryAdd(int descriptor, uint32_t events, PbPollFunc func, PbObj* obj);
    // The function may still be called once, for an event that the worker has in hand.
    void remove(int descriptor, int64_t ticket);

    // Tells what has happened, without waiting.
    void poll() { tellEvents(0); }

    // Waits for events and tells them, unless there is other work. Whoever makes work interrupts afterwards.
    void sleep(auto hasWork) {
        isAsleep = true;
        if (hasWork()) isAsleep = false;
        else tellEvents(-1);
    }

    void interrupt();
};
}  // namespace pb
