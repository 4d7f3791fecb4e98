// Tries what other threads may do between any two instructions of a piece of code. The code calls begin() and end() on
// its own thread; atEachStep() has it run again and again and stops that thread a little later each time.
#pragma once
#include <signal.h>
#include <ucontext.h>
#include <atomic>
#include <chrono>
#include <functional>

namespace stepper {
using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

#if defined __SANITIZE_THREAD__ || !defined __x86_64__
constexpr int least = 0;  // threads can't be stopped at will, but they still meet at random
#elif defined __SANITIZE_ADDRESS__
constexpr int least = 31;  // there are many more instructions
#else
constexpr int least = 1;
#endif

constexpr int trapFlag = 0x100;  // while it is set, the processor raises SIGTRAP after each instruction
inline std::atomic<int> stepsLeft;
inline std::atomic<bool> isStopped, mayGoOn;

inline void onStep(int, siginfo_t*, void* context) {
    if (stepsLeft > 0 && --stepsLeft > 0) return;
    static_cast<ucontext_t*>(context)->uc_mcontext.gregs[REG_EFL] &= ~trapFlag;
    isStopped = true;
    constexpr timespec pause = {0, 10'000};  // leaves the processor to threads of lower priority
    for (auto deadline = Clock::now() + 20ms; !mayGoOn && Clock::now() < deadline;)  // others may need its locks
        nanosleep(&pause, nullptr);
}

[[gnu::noinline]] inline void begin() {
    if (stepsLeft) asm volatile("pushfq; orq %0, (%%rsp); popfq" ::"i"(trapFlag) : "memory", "cc");
}

[[gnu::noinline]] inline void end() {
    if (least) asm volatile("pushfq; andq %0, (%%rsp); popfq" ::"i"(~trapFlag) : "memory", "cc");
}

// Whether the thread has been stopped, rather than reached the end or fallen asleep.
inline bool awaitStop() {
    int before = stepsLeft;
    for (auto deadline = Clock::now() + 50ms; !isStopped;) {
        if (Clock::now() < deadline) continue;
        if (stepsLeft == before) return false;
        before = stepsLeft;
        deadline = Clock::now() + 50ms;
    }
    return true;
}

// start has a thread run the code, meanwhile is what others do when that has been stopped, finish checks the outcome.
// Each round stops the thread so many instructions later than the one before.
inline void atEachStep(int stride, const std::function<void()>& start, const std::function<void()>& meanwhile,
                       const std::function<void()>& finish) {
    stride *= least;
    struct sigaction act = {};
    act.sa_sigaction = onStep;
    act.sa_flags = SA_SIGINFO;
    sigaction(SIGTRAP, &act, nullptr);
    bool goesOn = true;
    for (int round = 0; goesOn; ++round) {
        isStopped = mayGoOn = false;
        stepsLeft = round * stride;
        start();
        goesOn = stride ? round == 0 || awaitStop() : round < 1000;
        meanwhile();
        mayGoOn = true;
        finish();
    }
    stepsLeft = 0;
}
}  // namespace stepper
