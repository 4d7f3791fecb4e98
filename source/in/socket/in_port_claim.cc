// No other lock is taken inside the mutex, and no object is freed.
#include "in/socket/in_port_claim.h"
#include <unordered_map>
#include "pb/sys/pb_small_mutex.h"

namespace {
struct Entry {
    Ref<InTcpAddress> address;
    int64_t count = 0;
};

struct Table {
    pb::SmallMutex mutex;
    std::unordered_map<InEndpoint, Entry> entries PB_GUARDED_BY(mutex);
};
}  // namespace

static Table* table;

namespace in {
void startPortClaims() { table = new Table; }

void stopPortClaims() { delete std::exchange(table, nullptr); }

bool PortClaim::enter(const InEndpoint& endpoint, bool mayShare) {
    release();
    Ref<InTcpAddress> address = in___TcpAddressCreateFromEndpoint(&endpoint);

    std::lock_guard lock(table->mutex);
    auto [place, isNew] = table->entries.try_emplace(endpoint, Entry{address});
    if (!isNew && !mayShare) return false;
    ++place->second.count;
    claimed = place->second.address;
    return true;
}

void PortClaim::release() {
    Ref<InTcpAddress> address = std::move(claimed);
    if (!address) return;

    std::lock_guard lock(table->mutex);
    auto place = table->entries.find(in___TcpAddressEndpoint(address));
    if (--place->second.count == 0) table->entries.erase(place);
}
}  // namespace in
