// A stack's list of peers to which connecting has failed, each until a time on the clock of pbTimestamp. Any thread may
// call. No other lock is taken inside the monitor.
#pragma once
#include <map>
#include <optional>
#include <set>
#include "pb/base/sync/pb_monitor.h"

struct InTcpAddress;

namespace in {
class TcpBlacklist {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    std::map<Ref<InTcpAddress>, int64_t> expiryByPeer PB_GUARDED_BY(monitor);
    std::set<std::pair<int64_t, Ref<InTcpAddress>>> peersByExpiry PB_GUARDED_BY(monitor);

public:
    void add(InTcpAddress* peer, int64_t expiry);  // a peer that is listed gets the new time
    bool contains(InTcpAddress* peer) const;

    // Removes the peers whose time has come. Returns the time of the next one, or nothing when the list is empty.
    std::optional<int64_t> expire(int64_t now);
};
}  // namespace in
