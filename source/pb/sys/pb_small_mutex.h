// A mutex of four bytes, where std::mutex has forty: every connection has several. It is not recursive. Used with
// std::lock_guard, it can stand in the rules of pb_lock_rules.h, which a std::mutex can't.
#pragma once
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <concepts>
#include <cstdint>
#include <mutex>
#include "pb/sys/pb_lock_rules.h"

namespace pb {
#ifdef __SANITIZE_THREAD__
using SmallMutex = std::mutex;  // the sanitizer checks the order of locks only for a kind that it knows
#else
class PB___LOCK_RULE(capability("mutex")) SmallMutex {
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
    void lock() PB___LOCK_RULE(acquire_capability()) {
        State expected = Free;
        if (!state.compare_exchange_strong(expected, Held)) waitAndLock();
    }

    void unlock() PB___LOCK_RULE(release_capability()) {
        if (state.exchange(Free) == HeldAndAwaited) wakeOne();
    }
};
#endif
}  // namespace pb

#ifdef __clang__
namespace pb {
class HeldLock;

template <class T>
concept CheckedMutex = std::same_as<T, SmallMutex> || std::same_as<T, HeldLock>;
}  // namespace pb

// Does what any std::lock_guard does, and tells clang so.
template <pb::CheckedMutex Mutex> class PB___LOCK_RULE(scoped_lockable) std::lock_guard<Mutex> {
    Mutex& mutex;

public:
    using mutex_type = Mutex;

    explicit lock_guard(Mutex& held) PB___LOCK_RULE(acquire_capability(held)) : mutex(held) { mutex.lock(); }

    lock_guard(const lock_guard&) = delete;

    ~lock_guard() PB___LOCK_RULE(release_capability()) { mutex.unlock(); }
};
#endif
