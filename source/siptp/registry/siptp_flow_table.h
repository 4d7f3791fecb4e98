// The flows of a component: by their remote address, and by how long they have been idle. Nothing here that is done for
// one flow walks the others. The registry's monitor guards it; the monitors of flows are entered inside.
#pragma once
#include <array>
#include <map>
#include <memory_resource>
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

// Anybody can send datagrams with forged sources, connect and never shake hands, or have us connect to silent
// addresses. So the first three kinds are counted apart. A connection that an owner opens counts as open at once.
enum FlowKind { UdpFlow, IncomingOpening, OutgoingOpening, OpenConnection };

// Flows by the time since when each may have been idle. Messages don't touch this: a time may be too early, never too
// late.
using IdleOrder = std::multimap<int64_t, SiptpFlowImp*>;

struct FlowEntry {
    Ref<SiptpFlow> flow;
    FlowKind kind;  // as it was when somebody last looked
    IdleOrder::iterator idlePlace;
    uint64_t asker;  // for whose answer it is opening; 0 for nobody's
};

// A UDP channel and the flows on it.
struct UdpPort {
    const std::shared_ptr<DatagramSender> sender;

    // Each datagram is looked up here. The pool keeps the entries close together, so that they stay in the cache.
    std::pmr::unsynchronized_pool_resource pool;
    std::pmr::unordered_map<InEndpoint, FlowEntry, EndpointHash> flows{&pool};

    explicit UdpPort(InUdpChannel* channel) : sender(std::make_shared<DatagramSender>(channel)) {}
};

class FlowTable {
    using Connections = std::multimap<InEndpoint, FlowEntry>;  // the oldest first

    Connections connections;
    std::vector<std::shared_ptr<UdpPort>> ports;  // the current one, and former ones that still have flows
    UdpPort* current = nullptr;
    std::array<IdleOrder, 4> idleOrders;        // one for each kind
    std::map<uint64_t, int64_t> openingCounts;  // by asker

    void dropPortIfUnused(UdpPort* port);
    UdpPort* portOf(SiptpFlowImp* udpFlow) const;             // null when it is not there
    Connections::iterator findConnection(SiptpFlowImp* imp);  // or the end
    void forget(FlowEntry& entry);
    void releaseAsker(FlowEntry& entry);
    void moveInIdleOrder(SiptpFlowImp* imp, int64_t time);
    SiptpFlowImp* findLongestIdle(FlowKind kind, int64_t& bestSince);

public:
    // The flows of the channel that was current so far are asked to end when nobody holds them.
    void setUdpChannel(InUdpChannel* optionalChannel);

    // Ends the flows of former channels at this address and port, so that the next channel can have it.
    void vacate(const InEndpoint& local);

    UdpPort* currentUdpPort() const { return current; }

    const std::vector<std::shared_ptr<UdpPort>>& udpPorts() const { return ports; }

    // A port has one flow for each remote address. The asker is 0 unless the flow is opened for an answer.
    void add(SiptpFlow* flow, UdpPort* optionalUdpPort, uint64_t asker);
    void remove(SiptpFlowImp* imp);      // if it is there
    void noteActive(SiptpFlowImp* imp);  // likewise; for a connection, when it has opened

    // A UDP flow that is closed counts as absent, though it may not have ended yet: it is removed on sight.
    SiptpFlow* findUdp(UdpPort& port, const InEndpoint& remote);
    std::vector<SiptpFlow*> findAll(SiptpAddress* remote);  // for UDP, on the current channel

    // Terminates and removes the flow that has been idle longest, if that is longer than the given milliseconds. When a
    // stranger opens a flow of a kind that holds a tenth of the places already, only another one of that kind may go;
    // for a connection also an open one that nobody has used for 32 s. Those are what an outage leaves behind. But
    // first go the connections that have been opening for 8 s, whose peers may never shake hands.
    bool tryEvict(int64_t minIdleTime, std::optional<FlowKind> openedByStranger);

    // The connections that we are opening, but for those of owners: all, and those for one asker.
    int64_t openingCount() const { return std::ssize(idleOrders[OutgoingOpening]); }

    int64_t openingCountFor(uint64_t asker) const;

    int64_t size() const {
        int64_t count = 0;
        for (const IdleOrder& order : idleOrders) count += std::ssize(order);
        return count;
    }

    void forEach(auto action) const {
        for (const IdleOrder& order : idleOrders)
            for (const auto& [since, imp] : order) action(imp);
    }
};
}  // namespace siptp
