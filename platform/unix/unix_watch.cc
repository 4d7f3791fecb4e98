// The lock guards the error signals of all descriptors and the list of retired ones. Nothing is told or freed inside
// it.
#include "unix/unix_watch.h"
#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>
#include <mutex>
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_thread.h"

namespace unix {
static std::mutex mutex;
static Watch* retired;
static PbThread* thread;
static int epoll = -1, stop = -1;

// Each is added once and never changed: what comes later is a new edge.
static bool add(int descriptor, uint32_t events, Watch* watch) {
    epoll_event event = {events | EPOLLET, {watch}};
    return !epoll_ctl(epoll, EPOLL_CTL_ADD, descriptor, &event);
}

static void freeRetired() {
    Watch* watch;
    {
        std::lock_guard lock(mutex);
        watch = std::exchange(retired, nullptr);
    }
    while (watch) delete std::exchange(watch, watch->nextRetired);
}

static void run() {
    epoll_event events[256];
    for (bool isOver = false; !isOver; freeRetired()) {
        int count = epoll_wait(epoll, events, std::size(events), -1);
        for (int i = 0; i < count; ++i) {
            auto* watch = static_cast<Watch*>(events[i].data.ptr);
            if (watch) watch->tell(events[i].events);
            else isOver = true;
        }
    }
}

static void allowAllDescriptors() {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

int startup() {
    allowAllDescriptors();
    epoll = epoll_create1(EPOLL_CLOEXEC);
    stop = eventfd(0, EFD_CLOEXEC);
    if (epoll < 0 || stop < 0 || !add(stop, EPOLLIN, nullptr)) return false;
    thread = pbThreadTrySpawn(Ref(pb::string("UNIX_POLL")), PB_THREAD_PRIORITY_HIGHEST, run, nullptr).obj;
    return thread != nullptr;
}

void shutdownWait() {
    eventfd_write(stop, 1);
    pbThreadJoin(thread);
    pb::drop(thread);
    freeRetired();
    close(stop);
    close(epoll);
}

Watch::Watch(int descriptor, bool isWriter) : descriptor(descriptor) {
    if (!isWriter) pbAlertSet(write);
    if (add(descriptor, isWriter ? EPOLLIN | EPOLLOUT : EPOLLIN, this)) return;
    shutdown(descriptor, SHUT_RDWR);  // the system watches no more: better a connection that ends than a silent one
    tell(EPOLLHUP);
}

void Watch::retire() {
    epoll_ctl(epoll, EPOLL_CTL_DEL, descriptor, nullptr);
    close(descriptor);
    std::lock_guard lock(mutex);
    nextRetired = std::exchange(retired, this);
}

void Watch::tell(uint32_t events) {
    bool isError = events & (EPOLLERR | EPOLLHUP);
    if (isError) tellError();
    if (isError || events & EPOLLIN) pbAlertSet(read);
    if (isError || events & EPOLLOUT) pbAlertSet(write);
}

void Watch::tellError() {
    Ref<PbSignal> error;
    {
        std::lock_guard lock(mutex);
        hasFailed = true;
        error = std::move(nextError);
    }
    if (error) pbSignalAssert(error);
}

// Most descriptors never fail. The system is asked only about those that did.
bool Watch::isInError() {
    if (!hasFailed) return false;
    pollfd polled = {descriptor, 0, 0};
    std::lock_guard lock(mutex);
    return hasFailed = poll(&polled, 1, 0) > 0;
}

void Watch::addErrorSignalable(PbSignalable* signalable) {
    Ref<PbSignal> error;
    {
        std::lock_guard lock(mutex);
        if (!nextError) nextError = pbSignalCreate();
        error = nextError;
    }
    if (isInError()) pb___SignalableSignal(signalable);
    else pbSignalAddSignalable(error, signalable);
}

void Watch::delErrorSignalable(PbSignalable* signalable) {
    Ref<PbSignal> error;
    {
        std::lock_guard lock(mutex);
        error = nextError;
    }
    if (error) pbSignalDelSignalable(error, signalable);
}
}  // namespace unix
