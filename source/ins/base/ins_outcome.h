// How far a channel has come, and its three signals. The end brings the active signal too, and an error brings both.
//
// A stage is reached in one step, under whatever lock the channel holds, and any thread may ask for it. The signals
// follow when the channel calls announce, outside of its lock: a function that a signal calls may ask the channel.
#pragma once
#include "pb/base/sync/pb_signal.h"

namespace ins {
class Outcome {
public:
    enum Stage { Pending, Active, Ended, Failed };

    const Ref<PbSignal> activeSignal = pbSignalCreate();
    const Ref<PbSignal> endSignal = pbSignalCreate();
    const Ref<PbSignal> errorSignal = pbSignalCreate();

    bool hasReached(Stage other) const { return stage >= other; }

    bool isOpen() const { return stage == Active; }

    void reach(Stage next) { stage = next; }

    void announce() const {
        Stage reached = stage;
        if (reached >= Failed) assertOnce(errorSignal);
        if (reached >= Ended) assertOnce(endSignal);
        if (reached >= Active) assertOnce(activeSignal);
    }

private:
    std::atomic<Stage> stage = Pending;

    static void assertOnce(PbSignal* signal) {
        if (!pbSignalAsserted(signal)) pbSignalAssert(signal);
    }
};
}  // namespace ins
