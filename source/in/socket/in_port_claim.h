// Counts the TCP connections of the process on each local address and port. The system would let connections to
// different peers share a port, but one that takes its port from a range is to have it alone. Any thread may call.
#pragma once
#include "in/endpoint/in_tcp_address.h"

namespace in {
void startPortClaims();
void stopPortClaims();

// One connection's entry, which ends with the claim.
class PortClaim {
    Ref<InTcpAddress> claimed;

    bool enter(const InEndpoint& endpoint, bool mayShare);

public:
    PortClaim() = default;
    PortClaim(const PortClaim&) = delete;

    ~PortClaim() { release(); }

    // Both release a former claim first. The first fails when another connection has the port.
    bool tryTakeAlone(const InEndpoint& endpoint) { return enter(endpoint, false); }

    void take(const InEndpoint& endpoint) { enter(endpoint, true); }

    void release();

    // Null without a claim. All connections on one port share the object.
    const Ref<InTcpAddress>& address() const { return claimed; }
};
}  // namespace in
