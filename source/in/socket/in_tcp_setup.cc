#include "in/socket/in_tcp_setup.h"
#include <netinet/tcp.h>
#include "in/endpoint/in_tcp_flags.h"
#include "in/socket/in_tcp_keep_alive.h"
#include "unix/unix_error.h"

namespace in {
// The names under which the steps appear in a trace.
constexpr const char* outgoingStep = "in___TcpChannelUnixClosureTrySetupOutgoing";
constexpr const char* createStep = "in___TcpChannelUnixClosureTryCreateSocket";
constexpr const char* bindStep = "in___TcpChannelUnixClosureTryBindSocket";
constexpr const char* connectStep = "in___TcpChannelUnixClosureTryConnectSocket";
constexpr const char* takeOverStep = "in___TcpChannelUnixClosureTryInternalizeSocket";

bool TcpSetup::tryReadStack(InStack* stack) { return local.tryRead(stack, trace, "in___TcpChannelUnixTryCreate"); }

bool TcpSetup::tryOpen() {
    if (!socket.tryOpen(local.address, SOCK_STREAM, trace, createStep)) return false;
    configure(true);
    return true;
}

void TcpSetup::configure(bool isOutgoing) {
    socket.setOption(SOL_SOCKET, SO_REUSEADDR, 1);
    if (flags & IN_TCP_FLAG_NO_DELAY) socket.setOption(IPPROTO_TCP, TCP_NODELAY, 1);
    socket.setQos(optionalQosStack, local.address);
    setKeepAlive(socket.number(), local.options, flags, isOutgoing);
}

bool TcpSetup::tryConnect(int64_t optionalLocalPort, InTcpAddress* remoteAddress) {
    if (!local.tryResolveScopeId(trace, outgoingStep)) return false;
    InEndpoint remote = in___TcpAddressEndpoint(remoteAddress);
    if (optionalLocalPort != IN_TCP_PORT_INVALID) return tryConnectFromPort(optionalLocalPort, remote);
    if (std::optional<PortRange> range = tcpPortRange(local.options)) return tryConnectFromRange(*range, remote);
    return tryConnectFromPort(0, remote);
}

// With port 0 the system chooses. It is told to do so only at connect, when one port can serve several destinations.
bool TcpSetup::tryConnectFromPort(int64_t port, const InEndpoint& remote) {
    if (!tryOpen()) return false;
    if (port == 0) socket.setOption(IPPROTO_IP, IP_BIND_ADDRESS_NO_PORT, 1);
    if (!socket.bind(local.at(port))) return failWithError(trace, bindStep, "bind(): -1");
    if (!socket.connect(SocketAddress(remote))) return failWithError(trace, connectStep, "connect(): -1");

    std::optional<InEndpoint> bound = socket.tryLocalEndpoint(trace, takeOverStep);
    if (!bound) return false;

    // Nobody listens on a port that we could bind, yet the system lets the socket connect to itself.
    if (*bound == remote) return failWithError(trace, connectStep, "connect(): -1", ECONNREFUSED);
    claim.take(*bound);
    return true;
}

bool TcpSetup::tryConnectFromRange(PortRange range, const InEndpoint& remote) {
    PortWalk walk(range);
    while (std::optional<int64_t> port = walk.next()) {
        InEndpoint candidate(local.address, *port);
        if (candidate == remote) continue;  // the socket would connect to itself
        if (!claim.tryTakeAlone(candidate)) continue;
        if (!socket.isOpen() && !tryOpen()) return false;
        if (!socket.bind(local.at(*port))) continue;
        if (socket.connect(SocketAddress(remote))) return true;

        if (errno != EADDRNOTAVAIL) {
            tr::fail(trace, "[%lc()] error: %~s", outgoingStep, unixErrorErrnoToString());
            return false;
        }
        socket.close();  // it is bound, and can't be bound again
    }
    tr::fail(trace, "[%lc()] port range exhausted (%i-%i)", outgoingStep, range.first, range.last);
    return false;
}

New<InTcpAddress> TcpSetup::tryTakeOver() {
    configure(false);
    std::optional<InEndpoint> bound = socket.tryLocalEndpoint(trace, takeOverStep);
    if (!bound) return nullptr;
    std::optional<InEndpoint> remote = socket.tryRemoteEndpoint(trace, takeOverStep);
    if (!remote) return nullptr;

    claim.take(*bound);
    return in___TcpAddressCreateFromEndpoint(&*remote);
}
}  // namespace in
