#include "pb/exec/pb_poller.h"
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

constexpr int64_t wakeUpTicket = 0;  // has no entry
constexpr int eventsAtOnce = 64;

static bool add(int epoll, int descriptor, uint32_t events, int64_t ticket) {
    epoll_event event = {events, {.u64 = uint64_t(ticket)}};
    return epoll_ctl(epoll, EPOLL_CTL_ADD, descriptor, &event) == 0;
}

namespace pb {
Poller::Poller() : epoll(epoll_create1(EPOLL_CLOEXEC)), wakeUp(eventfd(0, EFD_CLOEXEC)) {}

std::unique_ptr<Poller> Poller::tryCreate() {
    std::unique_ptr<Poller> poller(new Poller);
    // Each write to the eventfd is an edge, so it is never read.
    if (!add(poller->epoll, poller->wakeUp, EPOLLIN | EPOLLET, wakeUpTicket)) return nullptr;
    return poller;
}

Poller::~Poller() {
    if (wakeUp >= 0) close(wakeUp);
    if (epoll >= 0) close(epoll);
}

int64_t Poller::tryAdd(int descriptor, uint32_t events, PbPollFunc func, PbObj* obj) {
    int64_t ticket;
    {
        std::lock_guard lock(mutex);
        ticket = ++lastTicket;
        entries[ticket] = {func, obj};
    }
    if (add(epoll, descriptor, events, ticket)) return ticket;
    remove(descriptor, ticket);
    return -1;
}

void Poller::remove(int descriptor, int64_t ticket) {
    epoll_ctl(epoll, EPOLL_CTL_DEL, descriptor, nullptr);
    decltype(entries)::node_type removed;  // freed after the lock
    std::lock_guard lock(mutex);
    removed = entries.extract(ticket);
}

void Poller::tellEvents(int timeout) {
    epoll_event events[eventsAtOnce];
    int count = epoll_wait(epoll, events, eventsAtOnce, timeout);
    isAsleep = false;
    for (int i = 0; i < count; ++i) {
        Entry entry;
        {
            std::lock_guard lock(mutex);
            auto found = entries.find(int64_t(events[i].data.u64));
            if (found == entries.end()) continue;
            entry = found->second;
        }
        entry.func(entry.obj, events[i].events);
    }
}

void Poller::interrupt() {
    if (isAsleep && isAsleep.exchange(false)) eventfd_write(wakeUp, 1);
}
}  // namespace pb
