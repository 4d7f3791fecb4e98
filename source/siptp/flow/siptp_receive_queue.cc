#include "siptp/flow/siptp_receive_queue.h"

namespace siptp {
void ReceiveQueue::setLimit(int64_t maxLength) {
    pb::Guard guard(adding);
    limit = maxLength;
}

void ReceiveQueue::close() {
    pb::Guard guard(adding);
    isClosed = true;
}

// A flow's share is half the queue. What it has beyond that does not count against the messages of other flows, so that
// one flooding peer can't have everybody's messages dropped.
bool ReceiveQueue::hasRoom(bool isSurplus) const {
    if (limit == -1) return true;
    int64_t length = addedCount - takenCount;
    int64_t surplus = addedSurplusCount - takenSurplusCount;
    return (isSurplus ? length : length - surplus) < limit;
}

bool ReceiveQueue::tryAdd(SiptpFlow* flow, int64_t flowsWaitingCount, std::string_view bytes) {
    pb::Guard guard(adding);
    bool isSurplus = limit != -1 && 2 * flowsWaitingCount >= limit;
    if (isClosed || !hasRoom(isSurplus)) return false;
    filling.add({flow, bytes.size(), isSurplus}, bytes);
    ++addedCount;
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
    if (entry.isSurplus) ++takenSurplusCount;
    if (nextEntry == emptying.entries.size()) refill();
    return message;
}
}  // namespace siptp
