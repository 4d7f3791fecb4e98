// How a locator or an outgoing message ends, and the monitor that guards it and all else in its owner. The end and the
// error are read under that monitor: whoever sees the end must also see the error.
#pragma once
#include "siptp/base/siptp_watchers.h"

namespace siptp {
class Outcome {
    Event end;
    Event error;

public:
    const Ref<PbMonitor> monitor = pbMonitorCreate();

    // These three are called under the monitor.
    bool isOver() const { return end; }

    void succeed() { end.raise(); }

    void fail() {
        end.raise();
        error.raise();
    }

    // The others enter it.
    bool hasEnded() const {
        pb::Guard guard(monitor);
        return end;
    }

    bool hasFailed() const {
        pb::Guard guard(monitor);
        return error;
    }

    void addToEnd(PbSignalable* signalable) { end.add(monitor, signalable); }

    void delFromEnd(PbSignalable* signalable) { end.del(monitor, signalable); }

    void addToError(PbSignalable* signalable) { error.add(monitor, signalable); }

    void delFromError(PbSignalable* signalable) { error.del(monitor, signalable); }
};
}  // namespace siptp
