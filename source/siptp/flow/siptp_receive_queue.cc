#include "siptp/flow/siptp_receive_queue.h"

// A flow's share is half the queue, and at most so many messages.
constexpr int64_t largestShare = 100;

// Messages up to this size are bounded by their number alone. Larger ones are refused while so many bytes wait.
constexpr int64_t largestUsualSize = 8 * 1024;
constexpr int64_t mostBytes = 32 * 1024 * 1024;

namespace siptp {
void ReceiveQueue::setLimit(int64_t maxLength) {
    pb::Guard guard(adding);
    limit = maxLength;
}

void ReceiveQueue::close() {
    pb::Guard guard(adding);
    isClosed = true;
}

// What a flow has beyond its share does not count against the messages of other flows, so that a few flooding peers
// can't have everybody's messages dropped.
bool ReceiveQueue::hasPlace(bool isSurplus) const {
    if (limit == -1) return true;
    int64_t length = addedCount - takenCount;
    int64_t surplus = addedSurplusCount - takenSurplusCount;
    return (isSurplus ? length : length - surplus) < limit;
}

// A flow that has nothing waiting finds room where one that floods does not.
bool ReceiveQueue::hasRoomFor(int64_t size, bool isFlowsFirst) const {
    if (limit == -1 || size <= largestUsualSize) return true;
    return addedBytes - takenBytes < (isFlowsFirst ? 2 * mostBytes : mostBytes);
}

bool ReceiveQueue::tryAdd(SiptpFlow* flow, int64_t flowsWaitingCount, std::string_view bytes) {
    pb::Guard guard(adding);
    bool isSurplus = limit != -1 && (2 * flowsWaitingCount >= limit || flowsWaitingCount >= largestShare);
    if (isClosed || !hasPlace(isSurplus) || !hasRoomFor(std::ssize(bytes), flowsWaitingCount == 0)) return false;
    filling.add({flow, bytes.size(), isSurplus}, bytes);
    ++addedCount;
    addedBytes += std::ssize(bytes);
    addedSurplusCount += isSurplus;
    if (!pbAlertIsSet(alert)) pbAlertSet(alert);
    return true;
}

// Exchanges the used-up block for the one that was filled meanwhile.
void ReceiveQueue::refill() {
    emptying.clear();
    nextEntry = 0;
    nextByte = 0;
    pb::Guard guard(adding);
    if (filling.entries.empty()) pbAlertUnset(alert);
    else std::swap(filling, emptying);
}

std::optional<ReceiveQueue::Message> ReceiveQueue::take() {
    if (!pbAlertIsSet(alert)) return std::nullopt;
    std::lock_guard lock(taking);
    if (emptying.entries.empty()) refill();
    if (emptying.entries.empty()) return std::nullopt;

    Entry& entry = emptying.entries[nextEntry++];
    Message message = {std::move(entry.flow), emptying.bytes.substr(nextByte, entry.size)};
    nextByte += entry.size;
    ++takenCount;
    takenBytes.store(takenBytes + int64_t(entry.size), std::memory_order_relaxed);
    if (entry.isSurplus) ++takenSurplusCount;
    if (nextEntry == emptying.entries.size()) refill();
    return message;
}
}  // namespace siptp
