// The messages that a component's flows have received, as bytes and in the order of their arrival. Readers fill one
// block while takers empty another, so the two seldom meet. In a flood, full blocks wait between them. Any thread may
// call.
//
// The taking mutex guards the block that is being emptied. Inside it the adding mutex is taken, which guards the other
// blocks, the limit and the counts of what was added. The alert is unset under both. Setting it may wake a thread,
// which takes long: so a reader decides under the mutex that it has to, and does it afterwards.
#pragma once
#include <deque>
#include <optional>
#include "pb/base/sync/pb_alert.h"
#include "pb/sys/pb_small_mutex.h"
#include "siptp/channel/siptp_block.h"
#include "siptp/flow/siptp_flow.h"

namespace siptp {
class ReceiveQueue {
    struct Entry {
        Ref<SiptpFlow> flow;
        size_t size;
        bool isSurplus;  // its flow had more than its share waiting when it came
    };

    alignas(64) pb::SmallMutex adding;
    bool isClosed = false;
    bool isAnnounced = false;  // the alert is set, or a reader is about to set it
    Block<Entry> filling;
    int64_t limit = -1;
    int64_t addedCount = 0;
    int64_t addedSurplusCount = 0;
    int64_t addedBytes = 0;
    int64_t knownTakenCount = 0;  // may be out of date, but can be read without waiting for the taker's core

    // The blocks before that one, the oldest first. Only a flood changes them, so all cores can keep this line.
    alignas(64) std::deque<Block<Entry>> full;

    alignas(64) pb::SmallMutex taking;
    Block<Entry> emptying;
    size_t nextEntry = 0;
    size_t nextByte = 0;

    alignas(64) std::atomic<int64_t> takenCount = 0;
    std::atomic<int64_t> takenSurplusCount = 0;
    std::atomic<int64_t> takenBytes = 0;

    bool hasPlace(bool isSurplus);
    bool hasRoomFor(int64_t size, bool isFlowsFirst) const;
    void refill();

public:
    struct Message {
        Ref<SiptpFlow> flow;
        std::string bytes;
    };

    alignas(64) const Ref<PbAlert> alert = pbAlertCreate();  // set while a message waits

    void setLimit(int64_t maxLength);  // -1 for none; with a limit, the bytes are bounded too
    void close();                      // nothing more is added; what waits can still be taken

    // False when the queue is full or closed. flowsWaitingCount tells how many of that flow's messages wait already.
    bool tryAdd(SiptpFlow* flow, int64_t flowsWaitingCount, std::string_view bytes);
    std::optional<Message> take();
};
}  // namespace siptp
