// Holds the connections that came in on one stack for as long as no channel does: during the handshake, while they wait
// for the listener, and while they are being turned away. For this module only. Any thread may call.
//
// When the lobby is full, newcomers wait in the system's queue until the oldest connection has had its time, and then
// take its place. But a party (see InEndpoint) that has more than a tenth of the places is a crowd: its oldest gives
// way to others much sooner, while more of its own are turned away for some time yet. So a stranger who connects
// thousands of times a second keeps nobody out.
//
// Its monitor is taken inside a connection's, so no connection is called under it.
#pragma once
#include <map>
#include "in/endpoint/in_tcp_address.h"
#include "in/filter/in_filter.h"
#include "inws/connection/inws_inner_sorts.h"
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_monitor.h"

struct InwsLobby : pb::Object<InwsLobby, inws___sort_INWS___LOBBY> {
    struct Ticket {
        int64_t number = 0;  // in the order of arrival
        uint64_t party = 0;

        auto operator<=>(const Ticket&) const = default;
    };

    using Connections = std::map<Ticket, Ref<InwsConnection>>;

    const Ref<PbAlert> proposalAlert = pbAlertCreate();  // set while a connection waits for the listener

    // For a connection. Entering gives its ticket. Proposing returns false when there is no listener.
    Ticket enter(InwsConnection* connection, InTcpAddress* remoteAddress);
    bool propose(const Ticket& ticket);
    void leave(const Ticket& ticket);

    // For the listener. Detaching returns the connections that were waiting for it. The filter may be null, and is the
    // listener's.
    bool tryAttachListener();
    void setFilter(InFilter* newFilter);
    Ref<InwsConnection> takeProposal();
    Connections detachListener();

    // For the stack. In a crowded lobby nobody gives way yet, so newcomers have to wait in the system's queue. Making
    // room drops a connection when the lobby is full, and fails when that has not had its time. The last is for the
    // stack's end.
    bool isCrowded();
    bool passesFilter(InTcpAddress* remoteAddress);
    bool tryMakeRoomFor(InTcpAddress* remoteAddress);
    Connections takeAll();

private:
    Ref<PbMonitor> monitor = pbMonitorCreate();
    int64_t nextNumber PB_GUARDED_BY(monitor) = 0;
    Connections present PB_GUARDED_BY(monitor);
    std::map<uint64_t, Connections> parties PB_GUARDED_BY(monitor);  // the same connections
    uint64_t largestParty PB_GUARDED_BY(monitor) = 0;                // when the last one came in
    Connections proposals PB_GUARDED_BY(monitor);                    // those of them that wait for the listener
    bool hasListener PB_GUARDED_BY(monitor) = false;
    Ref<InFilter> filter PB_GUARDED_BY(monitor);

    const Connections* findCrowd() const PB_REQUIRES(monitor);  // null when there is none
};
