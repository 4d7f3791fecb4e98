#include "unix/unix_acceptor.h"
#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>
#include <cerrno>

constexpr int64_t retryMilliseconds = 10;

static bool isOutOfDescriptors(int code) { return code == EMFILE || code == ENFILE; }

namespace unix {
Acceptor::Acceptor(int listener, PbAlert* readable) : listener(listener), retry(pbTimerCreateWithAlert(readable)) {
    refill();
}

Acceptor::~Acceptor() {
    if (reserve >= 0) close(reserve);
}

int Acceptor::acceptNow() const { return accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC); }

void Acceptor::refill() {
    if (reserve < 0) reserve = open("/dev/null", O_RDONLY | O_CLOEXEC);
}

// A connection that waits for a free descriptor would call again and again. So each listener keeps one in reserve, to
// accept the connection with it and close it. Sets errno.
void Acceptor::turnAway() {
    int code = errno;
    if (reserve >= 0) close(std::exchange(reserve, -1));
    int descriptor = acceptNow();
    if (descriptor >= 0) {
        close(descriptor);
    } else if (isOutOfDescriptors(errno)) {  // another thread was quicker to take the free one
        pbTimerSchedule(retry, retryMilliseconds);
        code = EAGAIN;
    } else {
        code = errno;  // nobody was waiting
    }
    refill();
    errno = code;
}

int Acceptor::accept() {
    std::lock_guard lock(mutex);
    refill();
    int descriptor;
    do descriptor = acceptNow();
    while (descriptor < 0 && (errno == ECONNABORTED || errno == EPROTO));
    if (descriptor < 0 && isOutOfDescriptors(errno)) turnAway();
    return descriptor;
}
}  // namespace unix
