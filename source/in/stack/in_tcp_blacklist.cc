#include "in/stack/in_tcp_blacklist.h"

namespace in {
void TcpBlacklist::add(InTcpAddress* peer, int64_t expiry) {
    pb::Guard guard(monitor);
    auto [entry, isNew] = expiryByPeer.try_emplace(peer);
    if (!isNew) peersByExpiry.erase({entry->second, entry->first});
    entry->second = expiry;
    peersByExpiry.emplace(expiry, entry->first);
}

bool TcpBlacklist::contains(InTcpAddress* peer) const {
    pb::Guard guard(monitor);
    return expiryByPeer.contains(peer);
}

std::optional<int64_t> TcpBlacklist::expire(int64_t now) {
    pb::Guard guard(monitor);
    while (!peersByExpiry.empty()) {
        const auto& [expiry, peer] = *peersByExpiry.begin();
        if (now < expiry) return expiry;
        expiryByPeer.erase(peer);
        peersByExpiry.erase(peersByExpiry.begin());
    }
    return std::nullopt;
}
}  // namespace in
