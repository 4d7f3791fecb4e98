// Holds the connections that came in on one stack for as long as no channel does: during the handshake, while they wait
// for the listener, and while they are being turned away. For this module only. Any thread may call.
//
// Its monitor is taken inside a connection's, so no connection is called under it.
#pragma once
#include <map>
#include "in/filter/in_filter.h"
#include "inws/connection/inws_inner_sorts.h"
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_monitor.h"

struct InwsLobby : pb::Object<InwsLobby, inws___sort_INWS___LOBBY> {
    using Connections = std::map<int64_t, Ref<InwsConnection>>;  // by ticket, which is the order of their arrival

    const Ref<PbAlert> proposalAlert = pbAlertCreate();  // set while a connection waits for the listener

    // For a connection. Entering gives its ticket. Proposing returns false when there is no listener.
    int64_t enter(InwsConnection* connection);
    bool propose(int64_t ticket);
    void leave(int64_t ticket);

    // For the listener. Detaching returns the connections that were waiting for it. The filter may be null, and is the
    // listener's.
    bool tryAttachListener();
    void setFilter(InFilter* newFilter);
    Ref<InwsConnection> takeProposal();
    Connections detachListener();

    // For the stack. A crowded lobby is full, and its oldest connection has not had its time yet. The surplus is the
    // oldest connection when too many are there, else null. The last is for the stack's end.
    bool isCrowded();
    bool admits(InTcpAddress* remoteAddress);
    Ref<InwsConnection> surplus();
    Connections takeAll();

private:
    Ref<PbMonitor> monitor = pbMonitorCreate();
    int64_t nextTicket PB_GUARDED_BY(monitor) = 0;
    Connections present PB_GUARDED_BY(monitor);
    Connections proposals PB_GUARDED_BY(monitor);  // those of them that wait for the listener
    bool hasListener PB_GUARDED_BY(monitor) = false;
    Ref<InFilter> filter PB_GUARDED_BY(monitor);
};
