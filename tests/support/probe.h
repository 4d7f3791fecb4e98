// What tests of concurrent code need: an object that tells when it is called and freed, and races that are aimed.
#pragma once
#include <gtest/gtest.h>
#include <atomic>
#include <chrono>
#include <fstream>
#include <functional>
#include <thread>
#include "pb/pb.h"
#include "support/waiting.h"

extern "C" {
PB_TYPE(TestProbe, testProbe, test, TEST_PROBE);
}

struct TestProbe : pb::Object<TestProbe, test___sort_TEST_PROBE> {
    std::function<void()> called, freed;

    ~TestProbe() {
        if (freed) freed();
    }
};

inline New<PbObj> probe(std::function<void()> called, std::function<void()> freed = nullptr) {
    Ref<TestProbe> result = pb::make<TestProbe>();
    result->called = std::move(called);
    result->freed = std::move(freed);
    return New(testProbeObj(New<TestProbe>(std::move(result)).obj));
}

inline void call(PbObj* obj) { testProbeFrom(obj)->called(); }

inline void spin(int steps) {
    for (; steps > 0; --steps) std::atomic_signal_fence(std::memory_order_seq_cst);
}

template <class Condition> void spinUntil(Condition isTrue) {  // a thread that sleeps would begin too late
    for (int i = 0; !isTrue(); ++i)
        if (i > 1000) std::this_thread::yield();
}

// Runs all parts at once, each on a thread of its own, again and again. Their beginnings shift against one another from
// round to round, so that every step of one meets every step of the others. Before and after each round, only the
// caller's thread runs.
template <class... Part>
void race(int rounds, std::function<void()> before, std::function<void()> after, Part... part) {
    std::atomic<int> begun = 0, ended = 0;
    std::vector<std::jthread> threads;
    auto run = [&](auto part, int stride) {
        threads.emplace_back([=, &begun, &ended] {
            for (int round = 1; round <= rounds; ++round) {
                spinUntil([&] { return begun == round; });
                spin(round * stride % 1021);
                part();
                ++ended;
            }
        });
    };
    int stride = 1;
    (run(part, stride += 36), ...);
    for (int round = 1; round <= rounds; ++round) {
        before();
        begun = round;
        spinUntil([&] { return ended == round * int(sizeof...(part)); });
        after();
    }
}
