#include "siptp/flow/siptp_backlog.h"

// A single flow can have a third of it.
constexpr int64_t mostBytes = 80 * 1024 * 1024;

namespace siptp {
void Backlog::change(uint64_t party, int64_t difference) {
    auto own = parts.try_emplace(party).first;
    own->second += difference;
    if (own->second == 0) parts.erase(own);
}

bool Backlog::tryAdd(uint64_t party, int64_t flowsPart, int64_t weight) {
    std::lock_guard lock(mutex);
    auto own = parts.find(party);
    int64_t partysPart = own == parts.end() ? 0 : own->second;
    if (partysPart + flowsPart + weight > mostBytes - total) return false;
    change(party, weight);
    total += weight;
    return true;
}

void Backlog::remove(uint64_t party, int64_t weight) {
    std::lock_guard lock(mutex);
    change(party, -weight);
    total -= weight;
}

void Backlog::addFree(uint64_t party, int64_t weight) {
    std::lock_guard lock(mutex);
    change(party, weight);
}

void Backlog::removeFree(uint64_t party, int64_t weight) { addFree(party, -weight); }
}  // namespace siptp
