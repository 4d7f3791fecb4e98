#include "unix/unix_watch.h"
#include <poll.h>
#include <sys/epoll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_process_domain.h"
#include "pb/exec/pb_process_priority.h"
#include "pb/exec/pb_process_system.h"
#include "pb/exec/pb_process_thread.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/sys/pb_unique.h"

PB_DEFINE_TYPE(UnixWatch, unix___Watch, unix, UNIX___WATCH);

// A connection changes hands a few times while it is set up. One that goes on doing so has several readers.
constexpr int maxMoves = 8;

static PbProcessThread* pollThread;  // a worker without processes
static int64_t pollThreadToken;

static void allowAllDescriptors() {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

int unix::startup() {
    allowAllDescriptors();
    Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
    if (!pb___ProcessDomainTryEnableWatching(workers)) return false;

    pollThreadToken = pb___UniqueGet();
    pollThread =
        pb___ProcessThreadTryCreate(Ref(pb::string("UNIX_POLL")), PB_THREAD_PRIORITY_HIGHEST, pollThreadToken).obj;
    if (!pollThread) return false;
    if (pb___ProcessThreadTryEnableWatching(pollThread)) return true;
    shutdownWait();
    return false;
}

void unix::shutdownWait() {
    pb___ProcessThreadHalt(pollThread);
    pb::drop(pollThread);
    pb___UniquePut(pollThreadToken);
}

UnixWatch::UnixWatch(int descriptor, bool isWriter) : descriptor(descriptor), isWriter(isWriter) { followCaller(); }

bool UnixWatch::isWritable() const {
    pollfd polled = {descriptor, POLLOUT, 0};
    return poll(&polled, 1, 0) > 0;
}

// The system is asked when the alert is in place. So an earlier edge shows in its answer, and a later one finds the
// alert.
PbAlert* UnixWatch::writeAlert() {
    if (PbAlert* made = write) return made;
    PbAlert* none = nullptr;
    PbAlert* fresh = pbAlertCreate().obj;
    if (!write.compare_exchange_strong(none, fresh)) pb::release(fresh);
    if (!isWriter || isWritable()) pbAlertSet(write);
    return write;
}

// Events are edges. The new watcher is told the present state as its first one, so that none is lost on the way.
bool UnixWatch::tryMoveTo(PbProcessThread* thread) {
    if (thread == watcher) return true;
    uint32_t events = EPOLLET | EPOLLIN | EPOLLPRI | EPOLLRDHUP;
    if (isWriter) events |= EPOLLOUT;
    auto func = [](PbObj* obj, uint32_t happened) { unix___WatchFrom(obj)->tell(happened); };
    int64_t newTicket = pb___ProcessThreadTryWatch(thread, descriptor, events, func, this);
    if (newTicket == -1) return false;
    if (watcher) pb___ProcessThreadUnwatch(watcher, descriptor, ticket);
    watcher = thread;
    ticket = newTicket;
    ++moves;
    return true;
}

void UnixWatch::followCaller() {
    PbProcessThread* worker = pb___ProcessThreadThisIfWatching();
    if (watcher == (worker ? worker : pollThread)) return;
    {
        std::lock_guard lock(mutex);
        if (worker && moves < maxMoves && tryMoveTo(worker)) return;
        if (tryMoveTo(pollThread) || watcher) return;
    }
    shutdown(descriptor, SHUT_RDWR);  // the system watches no more: better a connection that ends than a silent one
    tell(EPOLLHUP);
}

bool UnixWatch::isWatchedByCaller() const {
    PbProcessThread* worker = pb___ProcessThreadThisIfWatching();
    return worker && worker == watcher;
}

void UnixWatch::close() {
    {
        std::lock_guard lock(mutex);
        if (watcher) pb___ProcessThreadUnwatch(watcher, descriptor, ticket);
    }
    ::close(descriptor);
}

void UnixWatch::tell(uint32_t events) {
    bool isError = events & (EPOLLERR | EPOLLHUP);
    if (isError || events & (EPOLLPRI | EPOLLRDHUP)) hadSpecialInput = true;
    if (isError) tellError();
    if (isError || events & EPOLLIN) pbAlertSet(read);
    if (PbAlert* alert = write; alert && (isError || events & EPOLLOUT)) pbAlertSet(alert);
}

void UnixWatch::tellError() {
    Ref<PbSignal> error;
    {
        std::lock_guard lock(mutex);
        hasFailed = true;
        error = std::move(nextError);
    }
    if (error) pbSignalAssert(error);
}

// Most descriptors never fail. The system is asked only about those that did.
bool UnixWatch::isInError() {
    if (!hasFailed) return false;
    pollfd polled = {descriptor, 0, 0};
    std::lock_guard lock(mutex);
    return hasFailed = poll(&polled, 1, 0) > 0;
}

void UnixWatch::addErrorSignalable(PbSignalable* signalable) {
    Ref<PbSignal> error;
    {
        std::lock_guard lock(mutex);
        if (!nextError) nextError = pbSignalCreate();
        error = nextError;
    }
    if (isInError()) pb___SignalableSignal(signalable);
    else pbSignalAddSignalable(error, signalable);
}

void UnixWatch::delErrorSignalable(PbSignalable* signalable) {
    Ref<PbSignal> error;
    {
        std::lock_guard lock(mutex);
        error = nextError;
    }
    if (error) pbSignalDelSignalable(error, signalable);
}
