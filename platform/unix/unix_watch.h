// What one thread, which waits for all descriptors, tells of a single one.
#pragma once
#include <atomic>
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_signal.h"

namespace unix {
int startup();
void shutdownWait();

struct Watch {
    const int descriptor;
    const Ref<PbAlert> read = pbAlertCreate(), write = pbAlertCreate();
    std::atomic<bool> hasFailed = false;  // which may be over
    Ref<PbSignal> nextError;              // null until somebody asks
    Watch* nextRetired = nullptr;

    Watch(int descriptor, bool isWriter);  // who does not write counts as writable
    void retire();                         // closes the descriptor, and frees this when the thread is done with it
    bool isInError();
    void addErrorSignalable(PbSignalable* signalable);
    void delErrorSignalable(PbSignalable* signalable);

    void tell(uint32_t events);  // the rest is for the thread
    void tellError();
};
}  // namespace unix
