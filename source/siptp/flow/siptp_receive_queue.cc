#include "siptp/flow/siptp_receive_queue.h"

// A flow's share is half the queue, and at most so many messages.
constexpr int64_t largestShare = 100;

// Messages up to this size are bounded by their number alone. Larger ones are refused while so many bytes wait.
constexpr int64_t largestUsualSize = 8 * 1024;
constexpr int64_t mostBytes = 32 * 1024 * 1024;

// With so many bytes, a block grows no more: what does not fit begins the next one. A single block would be copied
// again and again, hold up to twice the memory that it needs, and give that back only in the end.
constexpr size_t bytesOfLargeBlock = 512 * 1024;

namespace siptp {
void ReceiveQueue::setLimit(int64_t maxLength) {
    std::lock_guard lock(adding);
    limit = maxLength;
}

void ReceiveQueue::close() {
    std::unique_lock lock(adding);
    isClosed = true;
    bool isFilled = addedCount != takenCount;
    lock.unlock();
    if (isFilled) pbAlertSet(alert);  // the last reader may not have got that far
}

// What a flow has beyond its share does not count against the messages of other flows, so that a few flooding peers
// can't have everybody's messages dropped.
bool ReceiveQueue::hasPlace(bool isSurplus) {
    if (limit == -1 || addedCount - knownTakenCount < limit) return true;
    knownTakenCount = takenCount;
    int64_t length = addedCount - knownTakenCount;
    int64_t surplus = addedSurplusCount - takenSurplusCount;
    return (isSurplus ? length : length - surplus) < limit;
}

// A flow that has nothing waiting finds room where one that floods does not.
bool ReceiveQueue::hasRoomFor(int64_t size, bool isFlowsFirst) const {
    if (limit == -1 || size <= largestUsualSize) return true;
    return addedBytes - takenBytes < (isFlowsFirst ? 2 * mostBytes : mostBytes);
}

bool ReceiveQueue::tryAdd(SiptpFlow* flow, int64_t flowsWaitingCount, std::string_view bytes) {
    std::unique_lock lock(adding);
    bool isSurplus = limit != -1 && (2 * flowsWaitingCount >= limit || flowsWaitingCount >= largestShare);
    if (isClosed || !hasPlace(isSurplus) || !hasRoomFor(std::ssize(bytes), flowsWaitingCount == 0)) return false;
    bool hasRoom = filling.bytes.capacity() - filling.bytes.size() >= bytes.size();
    if (!hasRoom && filling.bytes.size() >= bytesOfLargeBlock) full.push_back(std::exchange(filling, {}));
    filling.add({flow, bytes.size(), isSurplus}, bytes);
    ++addedCount;
    addedBytes += std::ssize(bytes);
    addedSurplusCount += isSurplus;
    bool wasAnnounced = std::exchange(isAnnounced, true);
    lock.unlock();
    if (!wasAnnounced) pbAlertSet(alert);
    return true;
}

// Exchanges the used-up block for the first that was filled meanwhile.
void ReceiveQueue::refill() {
    emptying.clear();
    nextEntry = 0;
    nextByte = 0;
    std::lock_guard lock(adding);
    if (!full.empty()) {
        emptying = std::move(full.front());
        return full.pop_front();
    }
    if (!filling.entries.empty()) return std::swap(filling, emptying);
    pbAlertUnset(alert);
    isAnnounced = false;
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
