// Collects messages in a block and has another worker write them, so that a busy thread neither makes a system call nor
// wakes a thread for each. That worker is woken after 32 messages, or when the process run that added them is over.
// Messages are written in the order in which they were added. Any thread may call.
//
// The monitor is held while a block is written, and guards that block; inside it the locks of flows and channels are
// taken. The mutex guards the block that is being filled; no other lock is taken inside it.
#pragma once
#include <algorithm>
#include <memory>
#include "pb/base/sync/pb_monitor.h"
#include "pb/sys/pb_small_mutex.h"
#include "siptp/base/siptp_workers.h"
#include "siptp/channel/siptp_block.h"

namespace siptp {
// Begins to fetch memory that another core has read last, so that writing to it need not wait. It is only a hint: the
// memory need not exist.
inline void prefetchToWrite(uintptr_t address, size_t size) {
    constexpr size_t lineSize = 64;
    constexpr size_t mostBytes = 2048;
    for (size_t offset = 0; offset < std::min(size, mostBytes) + lineSize; offset += lineSize)
        asm volatile("prefetchw (%0)" : : "r"(address + offset));
}

template <class Entry> class Sender : public std::enable_shared_from_this<Sender<Entry>> {
    static constexpr size_t wakeAfter = 32;
    static constexpr size_t mostEntries = 1024;
    static constexpr size_t mostBytes = 512 * 1024;

    pb::SmallMutex mutex;
    Block<Entry> filling;
    std::atomic<size_t> unwrittenCount = 0;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Block<Entry> writing PB_GUARDED_BY(monitor);

    void flush() {
        pb::Guard guard(monitor);
        {
            std::lock_guard lock(mutex);
            std::swap(filling, writing);
        }
        write(writing);
        unwrittenCount -= writing.entries.size();
        writing.clear();
    }

    void wake(int64_t writer) {
        runOn(writer, [self = this->shared_from_this()] { self->flush(); });
    }

    void wakeAfterThisRun(int64_t writer) {
        int64_t worker = pb___ProcessSystemThisWorker();
        if (worker == noWorker || worker == writer) wake(writer);
        else runOn(worker, [self = this->shared_from_this(), writer] { self->wakeUnlessIdle(writer); });
    }

    void wakeUnlessIdle(int64_t writer) {
        if (!isIdle()) wake(writer);
    }

protected:
    virtual void write(Block<Entry>& block) = 0;

    // Whether all that was added has been written. Only then may a caller write by itself without passing anybody.
    bool isIdle() const { return unwrittenCount == 0; }

    void add(Entry entry, std::string_view message, int64_t writer) {
        std::unique_lock lock(mutex);
        ++unwrittenCount;
        filling.add(std::move(entry), message);
        size_t count = filling.entries.size();
        bool isFull = count >= mostEntries || filling.bytes.size() >= mostBytes;
        auto nextBytes = uintptr_t(filling.bytes.data() + filling.bytes.size());
        lock.unlock();
        prefetchToWrite(nextBytes, message.size());  // the next message is likely to be of the same size

        if (isFull) flush();  // the writer does not keep up, so the caller helps, which slows it down
        else if (count == 1) wakeAfterThisRun(writer);
        else if (count == wakeAfter) wake(writer);
    }

public:
    virtual ~Sender() = default;

    // Returns when all that was added before the call has been written.
    void finish() {
        if (!isIdle()) flush();
    }
};
}  // namespace siptp
