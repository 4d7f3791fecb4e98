// Waiting for what another thread or program does. No wait is without a limit.
#pragma once
#include <chrono>
#include <thread>
#include "pb/pb.h"

// Long enough for a busy machine and a sanitizer, and too short for a connection that is given up after 32 s. Only a
// test that fails waits that long.
constexpr std::chrono::milliseconds patience = std::chrono::seconds(30);

// Asks again and again until the condition holds. False when the time is up.
template <class Condition> bool eventually(Condition isTrue, std::chrono::milliseconds limit = patience) {
    using namespace std::chrono;
    for (auto begin = steady_clock::now(); !isTrue();) {
        auto waited = steady_clock::now() - begin;
        if (waited > limit) return false;
        if (waited > 1ms) std::this_thread::sleep_for(1ms);  // not at once: some races are lost by then
    }
    return true;
}

// Is told once by what it is registered with, as a signalable or as an alertable:
//     Watch end;
//     inTcpChannelEndAddSignalable(channel, end);
//     ASSERT_TRUE(end.wait());
struct Watch {
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(signal);
    Ref<PbAlertable> alertable = pbAlertableCreateWithSignal(signal);

    bool isTold() const { return pbSignalAsserted(signal); }

    bool wait(std::chrono::milliseconds limit = patience) const { return pbSignalWaitTimed(signal, limit.count()); }

    operator PbSignalable*() const { return signalable; }

    operator PbAlertable*() const { return alertable; }
};
