#include "inws/connection/inws_lobby.h"
#include <sys/resource.h>
#include <algorithm>
#include "inws/connection/inws_connection.h"

PB_DEFINE_TYPE(InwsLobby, inws___Lobby, inws, INWS___LOBBY);

constexpr int64_t leastTime = 5000;  // in milliseconds, for a handshake with a distant client

// Strangers who connect and stay silent keep others out when so many come within the least time. But these must neither
// take the descriptors that the rest of the process needs, whose limit may change at any time, nor too much memory:
// with TLS, each has some 80 KB.
static size_t maxConnections() {
    rlimit descriptors;
    getrlimit(RLIMIT_NOFILE, &descriptors);
    return std::clamp<size_t>(descriptors.rlim_cur / 4, 1, 5000);
}

int64_t InwsLobby::enter(InwsConnection* connection) {
    pb::Guard guard(monitor);
    present[nextTicket] = connection;
    return nextTicket++;
}

bool InwsLobby::propose(int64_t ticket) {
    pb::Guard guard(monitor);
    auto place = present.find(ticket);
    if (!hasListener || place == present.end()) return false;
    proposals.insert(*place);
    pbAlertSet(proposalAlert);
    return true;
}

// The caller holds the connection, so these are not its last references.
void InwsLobby::leave(int64_t ticket) {
    pb::Guard guard(monitor);
    present.erase(ticket);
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

bool InwsLobby::isCrowded() {
    pb::Guard guard(monitor);
    return present.size() >= maxConnections() && pbTimestamp() - present.begin()->second->creationTime < leastTime;
}

bool InwsLobby::admits(InTcpAddress* remoteAddress) {
    pb::Guard guard(monitor);
    return !filter || inFilterCheckTcpAddress(filter, remoteAddress);
}

Ref<InwsConnection> InwsLobby::surplus() {
    pb::Guard guard(monitor);
    return present.size() > maxConnections() ? present.begin()->second : nullptr;
}

InwsLobby::Connections InwsLobby::takeAll() {
    pb::Guard guard(monitor);
    return std::exchange(present, {});
}
