// Sets up the socket of a TCP channel: it begins an outgoing connection, or takes over an accepted one. One thread uses
// a setup, for one socket. A result of false has been explained in the trace.
#pragma once
#include "in/socket/in_port_claim.h"
#include "in/socket/in_port_range.h"
#include "in/socket/in_socket.h"

namespace in {
class TcpSetup {
    TrStream* trace;
    InQosStack* optionalQosStack;
    int64_t flags;
    Socket& socket;
    PortClaim& claim;
    LocalSide local;

    bool tryOpen();
    void configure(bool isOutgoing);
    bool tryConnectFromPort(int64_t port, const InEndpoint& remote);
    bool tryConnectFromRange(PortRange range, const InEndpoint& remote);

public:
    // On success the socket is open, and the claim holds its local address.
    TcpSetup(TrStream* trace, InQosStack* optionalQosStack, int64_t flags, Socket& socket, PortClaim& claim)
        : trace(trace), optionalQosStack(optionalQosStack), flags(flags), socket(socket), claim(claim) {}

    bool tryReadStack(InStack* stack);  // comes first

    bool tryConnect(int64_t optionalLocalPort, InTcpAddress* remoteAddress);
    New<InTcpAddress> tryTakeOver();  // for a socket that is connected already; returns its remote address, or null
};
}  // namespace in
