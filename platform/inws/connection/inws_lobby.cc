#include "inws/connection/inws_lobby.h"
#include <sys/resource.h>
#include <algorithm>
#include "inws/connection/inws_connection.h"

PB_DEFINE_TYPE(InwsLobby, inws___Lobby, inws, INWS___LOBBY);

// In milliseconds, for the handshake with a distant client. A crowd has less. It may be all clients of a load balancer
// that come back at once, whose handshakes are soon over, or a flood, behind whose address an honest client may be.
constexpr int64_t leastTime = 5000;
constexpr int64_t leastTimeOfCrowd = 1000;  // before it gives way to others
constexpr int64_t leastTimeOfCrowdAmongItself = 2000;

// Silent strangers at many addresses keep others out when so many come within the least time. But these must neither
// take the descriptors that the rest of the process needs, whose limit may change at any time, nor too much memory:
// with TLS, each has some 80 KB.
static size_t maxConnections() {
    rlimit descriptors;
    getrlimit(RLIMIT_NOFILE, &descriptors);
    return std::clamp<size_t>(descriptors.rlim_cur / 4, 1, 5000);
}

InwsLobby::Ticket InwsLobby::enter(InwsConnection* connection, InTcpAddress* remoteAddress) {
    pb::Guard guard(monitor);
    Ticket ticket = {nextNumber++, in___TcpAddressEndpoint(remoteAddress).party()};
    present[ticket] = connection;
    Connections& party = parties[ticket.party];
    party[ticket] = connection;
    auto largest = parties.find(largestParty);
    if (largest == parties.end() || party.size() > largest->second.size()) largestParty = ticket.party;
    return ticket;
}

bool InwsLobby::propose(const Ticket& ticket) {
    pb::Guard guard(monitor);
    auto place = present.find(ticket);
    if (!hasListener || place == present.end()) return false;
    proposals.insert(*place);
    pbAlertSet(proposalAlert);
    return true;
}

// The caller holds the connection, so these are not its last references.
void InwsLobby::leave(const Ticket& ticket) {
    pb::Guard guard(monitor);
    present.erase(ticket);
    parties[ticket.party].erase(ticket);
    if (parties[ticket.party].empty()) parties.erase(ticket.party);
    proposals.erase(ticket);
    if (proposals.empty()) pbAlertUnset(proposalAlert);
}

bool InwsLobby::tryAttachListener() {
    pb::Guard guard(monitor);
    return !std::exchange(hasListener, true);
}

void InwsLobby::setFilter(InFilter* newFilter) {
    pb::Guard guard(monitor);
    pb::replace(filter, newFilter);
}

Ref<InwsConnection> InwsLobby::takeProposal() {
    pb::Guard guard(monitor);
    if (proposals.empty()) return {};
    Ref<InwsConnection> oldest = proposals.begin()->second;
    proposals.erase(proposals.begin());
    if (proposals.empty()) pbAlertUnset(proposalAlert);
    return oldest;
}

InwsLobby::Connections InwsLobby::detachListener() {
    pb::Guard guard(monitor);
    hasListener = false;
    pb::replace(filter, nullptr);
    pbAlertUnset(proposalAlert);
    return std::exchange(proposals, {});
}

const InwsLobby::Connections* InwsLobby::findCrowd() const {
    auto party = parties.find(largestParty);
    return party != parties.end() && party->second.size() > present.size() / 10 ? &party->second : nullptr;
}

static int64_t ageOfOldest(const InwsLobby::Connections& connections) {
    return pbTimestamp() - connections.begin()->second->creationTime;
}

bool InwsLobby::isCrowded() {
    pb::Guard guard(monitor);
    if (present.size() < maxConnections()) return false;
    const Connections* crowd = findCrowd();
    return crowd ? ageOfOldest(*crowd) < leastTimeOfCrowd : ageOfOldest(present) < leastTime;
}

bool InwsLobby::passesFilter(InTcpAddress* remoteAddress) {
    pb::Guard guard(monitor);
    return !filter || inFilterCheckTcpAddress(filter, remoteAddress);
}

bool InwsLobby::tryMakeRoomFor(InTcpAddress* remoteAddress) {
    Ref<InwsConnection> oldest;
    {
        pb::Guard guard(monitor);
        if (present.size() < maxConnections()) return true;
        const Connections* crowd = findCrowd();
        bool isOfCrowd = crowd && in___TcpAddressEndpoint(remoteAddress).party() == largestParty;
        if (isOfCrowd && ageOfOldest(*crowd) < leastTimeOfCrowdAmongItself) return false;
        oldest = (crowd ? *crowd : present).begin()->second;
    }
    oldest->dropFromLobby();
    return true;
}

InwsLobby::Connections InwsLobby::takeAll() {
    pb::Guard guard(monitor);
    parties.clear();
    return std::exchange(present, {});
}
