#include "siptp/registry/siptp_flow_table.h"
#include <algorithm>
#include "sipbn/word/sipbn_transport.h"

namespace siptp {
EndpointHash::EndpointHash() {
    for (uint64_t& secret : secrets) secret = uint64_t(pbRandomInt());
}

// Both halves of the product depend on all bits of both factors.
static uint64_t mix(uint64_t a, uint64_t b) {
    __uint128_t product = __uint128_t(a) * b;
    return uint64_t(product) ^ uint64_t(product >> 64);
}

size_t EndpointHash::operator()(const InEndpoint& endpoint) const {
    uint64_t halves[2];
    memcpy(halves, endpoint.bytes.data(), sizeof halves);
    return mix(mix(halves[0] ^ secrets[0], halves[1] ^ secrets[1]), endpoint.port ^ secrets[2]);
}

void FlowTable::setUdpChannel(InUdpChannel* optionalChannel) {
    auto isOnChannel = [=](const auto& port) { return port->sender->channel == optionalChannel; };
    if (current && isOnChannel(current)) return;

    if (UdpPort* former = std::exchange(current, nullptr)) {
        for (const auto& [remote, entry] : former->flows) entry.flow->imp->setTerminateDesired();
        dropPortIfUnused(former);
    }
    if (!optionalChannel) return;
    if (std::ranges::none_of(ports, isOnChannel)) ports.push_back(std::make_shared<UdpPort>(optionalChannel));
    current = std::ranges::find_if(ports, isOnChannel)->get();
}

void FlowTable::vacate(const InEndpoint& local) {
    for (const std::shared_ptr<UdpPort>& port : std::vector(ports)) {
        if (port.get() == current) continue;
        if (in___UdpAddressEndpoint(Ref(inUdpChannelLocalAddress(port->sender->channel))) != local) continue;
        while (!port->flows.empty()) {
            Ref<SiptpFlowImp> imp = port->flows.begin()->second.flow->imp;
            imp->terminate(0);
            imp->run();
            remove(imp);
        }
    }
}

void FlowTable::dropPortIfUnused(UdpPort* port) {
    if (port == current || !port->flows.empty()) return;
    std::erase_if(ports, [port](const auto& other) { return other.get() == port; });
}

static FlowKind kindOf(SiptpFlowImp* imp) {
    if (imp->isUdp()) return UdpFlow;
    if (imp->active.isSet() || imp->isOwned) return OpenConnection;
    return imp->type == SIPTP_FLOW_TYPE_INCOMING ? IncomingOpening : OutgoingOpening;
}

void FlowTable::add(SiptpFlow* flow, UdpPort* optionalUdpPort, uint64_t asker) {
    SiptpFlowImp* imp = flow->imp;
    FlowKind kind = kindOf(imp);
    IdleOrder& order = idleOrders[kind];
    FlowEntry entry = {flow, kind, order.emplace_hint(order.end(), pbTimestamp(), imp), asker};
    if (asker) ++openingCounts[asker];
    if (!optionalUdpPort) {
        connections.emplace(imp->remoteEndpoint, std::move(entry));
        return;
    }
    bool isNew = optionalUdpPort->flows.emplace(imp->remoteEndpoint, std::move(entry)).second;
    PB_CHECK( isNew );
}

UdpPort* FlowTable::portOf(SiptpFlowImp* udpFlow) const {
    for (const auto& port : ports) {
        auto found = port->flows.find(udpFlow->remoteEndpoint);
        if (found != port->flows.end() && found->second.flow->imp == udpFlow) return port.get();
    }
    return nullptr;
}

FlowTable::Connections::iterator FlowTable::findConnection(SiptpFlowImp* imp) {
    auto [first, end] = connections.equal_range(imp->remoteEndpoint);
    auto found = std::find_if(first, end, [imp](const auto& other) { return other.second.flow->imp == imp; });
    return found == end ? connections.end() : found;
}

void FlowTable::forget(FlowEntry& entry) {
    releaseAsker(entry);
    idleOrders[entry.kind].erase(entry.idlePlace);
    pb::replace(entry.flow, nullptr);
}

void FlowTable::releaseAsker(FlowEntry& entry) {
    uint64_t asker = std::exchange(entry.asker, 0);
    if (asker && --openingCounts[asker] == 0) openingCounts.erase(asker);
}

int64_t FlowTable::openingCountFor(uint64_t asker) const {
    auto found = openingCounts.find(asker);
    return found == openingCounts.end() ? 0 : found->second;
}

void FlowTable::noteActive(SiptpFlowImp* imp) {
    auto found = findConnection(imp);
    if (found == connections.end()) return;
    releaseAsker(found->second);
    moveInIdleOrder(imp, imp->idleSince().value_or(pbTimestamp()));
}

void FlowTable::remove(SiptpFlowImp* imp) {
    if (!imp->isUdp()) {
        auto found = findConnection(imp);
        if (found != connections.end()) forget(connections.extract(found).mapped());
    } else if (UdpPort* port = portOf(imp)) {
        forget(port->flows.extract(imp->remoteEndpoint).mapped());
        dropPortIfUnused(port);
    }
}

SiptpFlow* FlowTable::findUdp(UdpPort& port, const InEndpoint& remote) {
    auto found = port.flows.find(remote);
    if (found == port.flows.end()) return nullptr;
    SiptpFlow* flow = found->second.flow;
    if (!flow->imp->holds.isClosed()) return flow;
    remove(flow->imp);
    return nullptr;
}

std::vector<SiptpFlow*> FlowTable::findAll(SiptpAddress* remote) {
    int64_t transport = siptpAddressTransport(remote);
    std::vector<SiptpFlow*> flows;
    if (transport == SIPBN_TRANSPORT_UDP) {
        if (SiptpFlow* flow = current ? findUdp(*current, endpointOf(remote)) : nullptr) flows.push_back(flow);
    } else {
        auto [first, end] = connections.equal_range(endpointOf(remote));
        for (auto same = first; same != end; ++same) {
            SiptpFlow* flow = same->second.flow;
            if (flow->imp->transport == transport) flows.push_back(flow);
        }
    }
    return flows;
}

void FlowTable::moveInIdleOrder(SiptpFlowImp* imp, int64_t time) {
    FlowEntry& entry = imp->isUdp() ? portOf(imp)->flows.at(imp->remoteEndpoint) : findConnection(imp)->second;
    auto node = idleOrders[entry.kind].extract(entry.idlePlace);
    node.key() = time;
    entry.kind = kindOf(imp);
    entry.idlePlace = idleOrders[entry.kind].insert(std::move(node));
}

// The first flow in the order is the longest idle if its time is still true. If not, it moves to where it belongs. One
// call corrects only so many, and then makes do with the best that it has seen. Returns null, and leaves the time as it
// is, when none has been idle since before that.
SiptpFlowImp* FlowTable::findLongestIdle(FlowKind kind, int64_t& bestSince) {
    constexpr int mostCorrections = 256;
    int64_t now = pbTimestamp();
    IdleOrder& order = idleOrders[kind];
    SiptpFlowImp* best = nullptr;
    for (int i = 0; i < mostCorrections && !order.empty(); ++i) {
        auto [noted, imp] = *order.begin();
        if (noted >= bestSince) break;
        int64_t since = imp->idleSince().value_or(now);
        if (since < bestSince && kindOf(imp) == kind) {
            best = imp;
            bestSince = since;
        }
        moveInIdleOrder(imp, since);
    }
    return best;
}

bool FlowTable::tryEvict(int64_t minIdleTime, std::optional<FlowKind> openedByStranger) {
    int64_t latest = pbTimestamp() - std::max<int64_t>(minIdleTime, 0) - 1;
    bool isLimited = openedByStranger && 10 * std::ssize(idleOrders[*openedByStranger]) >= size();

    SiptpFlowImp* best = nullptr;
    int64_t bestSince = latest + 1;
    for (FlowKind kind : {UdpFlow, IncomingOpening, OutgoingOpening, OpenConnection}) {
        int64_t since = bestSince;
        if (isLimited && kind != openedByStranger) {
            bool isBestStuck = best && bestSince < pbTimestamp() - timeToConnect;
            if (openedByStranger != IncomingOpening || kind != OpenConnection || isBestStuck) continue;
            since = std::min(since, pbTimestamp() - stuckTime);
        }
        if (SiptpFlowImp* longer = findLongestIdle(kind, since)) {
            best = longer;
            bestSince = since;
        }
    }
    if (!best || !best->tryEvict(latest)) return false;
    remove(best);
    return true;
}
}  // namespace siptp
