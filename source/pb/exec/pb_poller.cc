#include "pb/exec/pb_poller.h"
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

constexpr int64_t wakeUpTicket = -1;  // has no entry
constexpr int eventsAtOnce = 64;

static size_t indexOf(int64_t ticket) { return uint32_t(ticket); }

// Another ticket for the same entry, so that a late event for its former descriptor is told to nobody.
static int64_t successorOf(int64_t ticket) { return int64_t(uint64_t(ticket) + (uint64_t(1) << 32)) & INT64_MAX; }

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
        if (freeTickets.empty()) {
            freeTickets.push_back(std::ssize(entries));
            entries.emplace_back();
        }
        ticket = freeTickets.back();
        freeTickets.pop_back();
        entries[indexOf(ticket)] = {func, obj, ticket};
    }
    if (add(epoll, descriptor, events, ticket)) return ticket;
    remove(descriptor, ticket);
    return -1;
}

void Poller::remove(int descriptor, int64_t ticket) {
    epoll_ctl(epoll, EPOLL_CTL_DEL, descriptor, nullptr);
    Entry removed;  // freed after the lock
    std::lock_guard lock(mutex);
    std::swap(removed, entries[indexOf(ticket)]);
    freeTickets.push_back(successorOf(ticket));
}

// It may be in use under another ticket, or not at all.
Poller::Entry Poller::entryOf(int64_t ticket) {
    std::lock_guard lock(mutex);
    return entries[indexOf(ticket)];
}

void Poller::tellEvents(int timeout) {
    epoll_event events[eventsAtOnce];
    int count = epoll_wait(epoll, events, eventsAtOnce, timeout);
    isAsleep = false;
    for (int i = 0; i < count; ++i) {
        auto ticket = int64_t(events[i].data.u64);
        if (ticket == wakeUpTicket) continue;
        Entry entry = entryOf(ticket);
        if (entry.ticket == ticket) entry.func(entry.obj, events[i].events);
    }
}

void Poller::interrupt() {
    if (isAsleep && isAsleep.exchange(false)) eventfd_write(wakeUp, 1);
}
}  // namespace pb
