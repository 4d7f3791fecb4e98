// The flows of a component: by their remote address, and by how long they have been idle. Nothing here that is done for
// one flow walks the others. The registry's monitor guards it; the monitors of flows are entered inside.
#pragma once
#include <map>
#include <unordered_map>
#include "siptp/flow/siptp_flow_imp.h"

namespace siptp {
// Source addresses can be forged at will, so each table hashes with a secret of its own.
class EndpointHash {
    uint64_t secrets[3];

public:
    EndpointHash();
    size_t operator()(const InEndpoint& endpoint) const;
};

// A UDP channel and the flows on it.
struct UdpPort {
    std::shared_ptr<DatagramSender> sender;
    std::unordered_map<InEndpoint, SiptpFlow*, EndpointHash> flows = {};
};

class FlowTable {
    // By the time since when each may have been idle. Messages don't touch this: a time may be too early, never too
    // late.
    using IdleOrder = std::multimap<int64_t, SiptpFlowImp*>;

    struct Entry {
        Ref<SiptpFlow> flow;
        UdpPort* udpPort;  // null for a connection
        IdleOrder::iterator idlePlace;
    };

    std::unordered_map<SiptpFlowImp*, Entry> entries;
    std::unordered_map<InEndpoint, std::vector<SiptpFlow*>, EndpointHash> connections;  // the oldest first
    std::vector<std::shared_ptr<UdpPort>> ports;  // the current one, and former ones that still have flows
    UdpPort* current = nullptr;
    IdleOrder idleOrder;

    void dropPortIfUnused(UdpPort* port);
    void moveInIdleOrder(SiptpFlowImp* imp, int64_t time);

public:
    // The flows of the channel that was current so far are asked to end when nobody holds them.
    void setUdpChannel(InUdpChannel* optionalChannel);

    UdpPort* currentUdpPort() const { return current; }

    const std::vector<std::shared_ptr<UdpPort>>& udpPorts() const { return ports; }

    void add(SiptpFlow* flow, UdpPort* optionalUdpPort);
    void remove(SiptpFlowImp* imp);  // if it is there

    // A UDP flow that is closed counts as absent, though it may not have ended yet: it is removed on sight.
    SiptpFlow* findUdp(UdpPort& port, const InEndpoint& remote);
    std::vector<SiptpFlow*> findAll(SiptpAddress* remote);  // for UDP, on the current channel

    // Terminates and removes the flow that has been idle longest, if that is longer than the given milliseconds.
    bool tryEvict(int64_t minIdleTime);

    int64_t size() const { return std::ssize(entries); }

    void forEach(auto action) const {
        for (const auto& [imp, entry] : entries) action(imp);
    }
};
}  // namespace siptp
