// A mutex of four bytes, where std::mutex has forty. It is for what every connection has several of. It is not
// recursive, and fits std::lock_guard.
#pragma once
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <cstdint>
#include <mutex>

namespace pb {
#ifdef __SANITIZE_THREAD__
using SmallMutex = std::mutex;  // the sanitizer checks the order of locks only for a kind that it knows
#else
class SmallMutex {
    enum State : uint32_t { Free, Held, HeldAndAwaited };

    std::atomic<State> state = Free;

    // Callers take locks between a system call and their look at errno.
    void callFutex(int operation, uint32_t value) {
        int code = errno;
        syscall(SYS_futex, &state, operation, value, nullptr);
        errno = code;
    }

    // A thread that has waited can't know whether it was the last, so it leaves the mark.
    [[gnu::noinline]] void waitAndLock() {
        while (state.exchange(HeldAndAwaited) != Free) callFutex(FUTEX_WAIT_PRIVATE, HeldAndAwaited);
    }

    // The mutex may be freed by now. The system uses only its address, and a needless wake-up does no harm.
    [[gnu::noinline]] void wakeOne() { callFutex(FUTEX_WAKE_PRIVATE, 1); }

public:
    void lock() {
        State expected = Free;
        if (!state.compare_exchange_strong(expected, Held)) waitAndLock();
    }

    void unlock() {
        if (state.exchange(Free) == HeldAndAwaited) wakeOne();
    }
};
#endif
}  // namespace pb
