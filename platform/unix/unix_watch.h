// What is known of the state of one descriptor, and who waits for it.
//
// A descriptor is watched by the low-priority worker that reads it, so that an event wakes one thread and not two. One
// that is read elsewhere, or by several workers in turn, is watched by the module's poll thread.
#pragma once
#include <atomic>
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/sys/pb_small_mutex.h"

struct PbProcessThread;

extern "C" {
PB_TYPE(UnixWatch, unix___Watch, unix, UNIX___WATCH);
}

struct UnixWatch : pb::Object<UnixWatch, unix___sort_UNIX___WATCH> {
    const Ref<PbAlert> read = pbAlertCreate();
    const int descriptor;

    UnixWatch(int descriptor, bool isWriter);  // a descriptor that is no writer always counts as writable

    ~UnixWatch() { pb::release(write.load()); }

    // Most sockets are never full, so the write alert is made only when somebody is about to wait for it.
    PbAlert* writeAlert();

    PbAlert* writeAlertIfMade() const { return write; }

    // Called when a reader begins to wait. Moves the descriptor to the thread that should watch it.
    void followCaller();

    void close();

    // Whether the calling thread is the one that watches. If so, and the read alert is not set, nothing had arrived
    // when the thread last polled, and its next poll will report what has arrived since.
    bool isWatchedByCaller() const;

    // Whether the end of the stream, urgent data or an error has come: a short read then leaves something to read.
    bool hasSpecialInput() const { return hadSpecialInput; }

    bool isWritable() const;  // asks the system
    bool isInError();
    void addErrorSignalable(PbSignalable* signalable);
    void delErrorSignalable(PbSignalable* signalable);

private:
    const bool isWriter;
    std::atomic<bool> hadSpecialInput = false;
    std::atomic<bool> hasFailed = false;  // an error was seen; it may have been cleared since
    std::atomic<PbAlert*> write = nullptr;

    // Guards also changes of hasFailed and of the watcher. Only a worker's own locks are taken inside it.
    pb::SmallMutex mutex;
    std::atomic<PbProcessThread*> watcher = nullptr;
    int64_t ticket PB_GUARDED_BY(mutex) = -1;
    int moves PB_GUARDED_BY(mutex) = 0;
    Ref<PbSignal> nextError PB_GUARDED_BY(mutex);  // null until somebody asks

    bool tryMoveTo(PbProcessThread* thread) PB_REQUIRES(mutex);
    void tell(uint32_t events);
    void tellError();
};

namespace unix {
int startup();
void shutdownWait();
}  // namespace unix
