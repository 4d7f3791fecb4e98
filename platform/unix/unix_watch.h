// What is known of the state of one descriptor, and who waits for it.
//
// A descriptor is watched by the low-priority worker that reads it, so that an event wakes one thread and not two. One
// that is read elsewhere, or by several workers in turn, is watched by the module's poll thread.
#pragma once
#include <atomic>
#include <mutex>
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_signal.h"

struct PbProcessThread;

extern "C" {
PB_TYPE(UnixWatch, unix___Watch, unix, UNIX___WATCH);
}

struct UnixWatch : pb::Object<UnixWatch, unix___sort_UNIX___WATCH> {
    const int descriptor;
    const Ref<PbAlert> read = pbAlertCreate();
    const Ref<PbAlert> write = pbAlertCreate();

    UnixWatch(int descriptor, bool isWriter);  // a descriptor that is no writer always counts as writable

    // Called when a reader begins to wait. Moves the descriptor to the thread that should watch it.
    void followCaller();

    void close();

    // Whether the calling thread is the one that watches. If so, and the read alert is not set, nothing had arrived
    // when the thread last polled, and its next poll will report what has arrived since.
    bool isWatchedByCaller() const;

    // Whether the end of the stream, urgent data or an error has come: a short read then leaves something to read.
    bool hasSpecialInput() const { return hadSpecialInput; }

    bool isInError();
    void addErrorSignalable(PbSignalable* signalable);
    void delErrorSignalable(PbSignalable* signalable);

private:
    const bool isWriter;
    std::atomic<bool> hadSpecialInput = false;
    std::atomic<bool> hasFailed = false;  // an error was seen; it may have been cleared since

    std::mutex mutex;  // guards changes of hasFailed and of what follows; only a worker's own locks are taken inside it
    std::atomic<PbProcessThread*> watcher = nullptr;
    int64_t ticket = -1;
    int moves = 0;
    Ref<PbSignal> nextError;  // null until somebody asks

    bool tryMoveTo(PbProcessThread* thread);
    void tell(uint32_t events);
    void tellError();
};

namespace unix {
int startup();
void shutdownWait();
}  // namespace unix
