// How much the messages weigh that wait in the flows of one component for their peers. It is divided among the parties
// (InEndpoint::party): each may have as much as all of them leave free, and each of its flows as much as is then left
// to the party. So neither a few flows nor a few parties can take it all. Any thread may call.
#pragma once
#include <cstdint>
#include <map>
#include <mutex>
#include "pb/sys/pb_small_mutex.h"

namespace siptp {
class Backlog {
    pb::SmallMutex mutex;  // no other lock is taken inside it
    int64_t total = 0;
    std::map<uint64_t, int64_t> parts;  // by party

    void change(uint64_t party, int64_t difference);

public:
    // Returns false, and adds nothing, when it would be too much. The flow's part is what it has added and not removed.
    bool tryAdd(uint64_t party, int64_t flowsPart, int64_t weight);
    void remove(uint64_t party, int64_t weight);

    // What is taken in any case leaves less to its own party, but not to others.
    void addFree(uint64_t party, int64_t weight);
    void removeFree(uint64_t party, int64_t weight);
};
}  // namespace siptp
