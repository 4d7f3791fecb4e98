// The addresses that a filter admits, in a form for being asked about every datagram. Any number of threads may ask
// while one other publishes a new list. Asking writes to no shared memory and never waits for the publisher.
#pragma once
#include <atomic>
#include <memory>
#include <vector>
#include "in/address/in_address.h"

namespace in {
// Admits the addresses of the same version whose leading bits are equal.
struct FilterRule {
    Ref<InAddress> address;
    int64_t matchingBits;  // -1 for all that it has
};

class FilterList {
public:
    FilterList();
    ~FilterList();

    bool admits(std::span<const uint8_t> address) const;  // 4 or 16 bytes
    void publish(const std::vector<FilterRule>& rules);

private:
    struct Table;

    // The table in force is tables[generation % 2]. The publisher fills the other one, then counts up.
    std::atomic<uint64_t> generation = 0;
    std::atomic<Table*> tables[2];

    // A table that has become too small is kept, as a reader may still be in it. Its successor is at least twice as
    // large, so all the old ones together are smaller than the two in use.
    std::vector<std::unique_ptr<Table>> allTables;
};
}  // namespace in
