// What keeps a flow from being closed, besides its owner: its users, and its messages that wait in the receive queue.
// They come and go with every message, so they are counted without a lock. They share one word with the mark that the
// flow is closed, so that closing an idle flow and holding it can't both succeed. Any thread may call.
#pragma once
#include <atomic>
#include <cstdint>
#include "pb/exec/pb_timer.h"

namespace siptp {
class FlowHolds {
    static constexpr uint64_t mostOfEach = (uint64_t(1) << 31) - 1;
    static constexpr uint64_t oneUser = 1;
    static constexpr uint64_t oneWaiting = uint64_t(1) << 31;
    static constexpr uint64_t touched = uint64_t(1) << 62;  // there was activity since tryCloseIdle last looked
    static constexpr uint64_t closed = uint64_t(1) << 63;

    std::atomic<uint64_t> word = 0;
    std::atomic<int64_t> lastActivityTime = 0;

    static int64_t usersOf(uint64_t word) { return int64_t(word & mostOfEach); }

    static int64_t waitingOf(uint64_t word) { return int64_t(word / oneWaiting & mostOfEach); }

    static bool isFree(uint64_t word) { return usersOf(word) == 0 && waitingOf(word) == 0; }

public:
    bool isUsed() const { return usersOf(word) > 0; }

    bool isFree() const { return isFree(word); }

    bool isClosed() const { return word & closed; }

    int64_t lastActivity() const { return lastActivityTime; }

    void touch() {
        lastActivityTime.store(pbTimestamp(), std::memory_order_relaxed);
        word |= touched;
    }

    // Returns whether it is the first.
    bool addUser() {
        int64_t before = usersOf(word.fetch_add(oneUser));
        PB_CHECK_AS("PB_INT_ADD_OK( imp->extUsedCount, 1 )", before < int64_t(mostOfEach));
        return before == 0;
    }

    // Returns whether it was the last. Leaving counts as activity.
    bool removeUser() {
        lastActivityTime.store(pbTimestamp(), std::memory_order_relaxed);
        uint64_t before = word;
        do PB_CHECK_AS("imp->extUsedCount > 0", usersOf(before) > 0);
        while (!word.compare_exchange_weak(before, (before - oneUser) | touched));
        return usersOf(before) == 1;
    }

    struct Added {
        int64_t othersWaiting;
        bool isClosed;
    };

    Added addWaiting() {
        uint64_t before = word.fetch_add(oneWaiting);
        return {waitingOf(before), (before & closed) != 0};
    }

    // Returns whether nothing holds the flow now.
    bool removeWaiting() { return isFree(word -= oneWaiting); }

    void close() { word |= closed; }

    // Closes unless something holds the flow, or there was activity after that time. One thread at a time may call.
    bool tryCloseIdle(int64_t idleSince) {
        word &= ~touched;
        if (lastActivityTime > idleSince) return false;
        uint64_t untouchedAndFree = 0;
        return word.compare_exchange_strong(untouchedAndFree, closed);
    }
};
}  // namespace siptp
