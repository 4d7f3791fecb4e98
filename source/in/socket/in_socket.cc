#include "in/socket/in_socket.h"
#include <unistd.h>
#include "tr/tr_anchor.h"
#include "tr/tr_system.h"
#include "unix/unix_error.h"

namespace in {
bool failWithError(TrStream* trace, const char* function, const char* what, int64_t error) {
    trStreamSetNotable(trace);
    if (trSystemAcceptsMessages()) tr::line(trace, "[%lc()] %lc, error: %~s", function, what, unixErrorToString(error));
    return false;
}

SocketAddress::SocketAddress(const InEndpoint& endpoint, uint32_t scopeId) {
    if (endpoint.isV4()) {
        v4.sin_family = AF_INET;
        v4.sin_port = htons(endpoint.port);
        memcpy(&v4.sin_addr, endpoint.bytes.data(), sizeof v4.sin_addr);
        length = sizeof v4;
    } else {
        v6.sin6_family = AF_INET6;
        v6.sin6_port = htons(endpoint.port);
        memcpy(&v6.sin6_addr, endpoint.bytes.data(), sizeof v6.sin6_addr);
        v6.sin6_scope_id = scopeId;
    }
}

InEndpoint SocketAddress::endpoint() const {
    if (any.sa_family == AF_INET)
        return {std::span(reinterpret_cast<const uint8_t*>(&v4.sin_addr), sizeof v4.sin_addr), ntohs(v4.sin_port)};
    PB_CHECK( any.sa_family == AF_INET6 );
    return {v6.sin6_addr.s6_addr, ntohs(v6.sin6_port)};
}

bool LocalSide::tryRead(InStack* stack, TrStream* trace, const char* function) {
    int isUp;
    inStackConfiguration(stack, &options, &address, &interface, nullptr, &isUp);
    if (isUp && address) return true;
    tr::fail(trace, "[%lc()] inStackConfiguration(), up: %b, localAddress: %o", function, isUp, address);
    return false;
}

bool LocalSide::tryResolveScopeId(TrStream* trace, const char* function) {
    if (!inAddressIsV6(address) || !inAddressIsLinkLocalUnicast(address) || !interface) return true;
    inNwInterfaceTraceCompleteAnchor(interface, tr::anchor(trace, TR_ANCHOR_USES));

    int64_t index;
    if (!in___NwInterfaceTryResolveInterfaceIndex(interface, &index)) {
        tr::fail(trace, "[%lc()] in___NwInterfaceTryResolveInterfaceIndex(): false", function);
        return false;
    }
    if (index > UINT32_MAX) {
        tr::fail(trace, "[%lc()] IN_ADDRESS_SCOPE_ID_OK(): false", function);
        return false;
    }
    scopeId = uint32_t(index);
    return true;
}

bool Socket::tryOpen(InAddress* address, int type, TrStream* trace, const char* function) {
    close();
    int family = inAddressIsV4(address) ? AF_INET : AF_INET6;
    descriptor = socket(family, type | SOCK_NONBLOCK | SOCK_CLOEXEC, type == SOCK_STREAM ? IPPROTO_TCP : IPPROTO_UDP);
    return isOpen() || failWithError(trace, function, "socket(): -1");
}

void Socket::close() {
    if (isOpen()) ::close(takeDescriptor());
}

void Socket::setQos(InQosStack* optionalQosStack, InAddress* localAddress) {
    if (!optionalQosStack) return;
    Ref<InQosOptions> options = inQosStackOptions(optionalQosStack);
    int typeOfService = inQosOptionsLayer3Tos(options);
    setOption(IPPROTO_IP, IP_TOS, typeOfService);
    if (inAddressIsV6(localAddress)) setOption(IPPROTO_IPV6, IPV6_TCLASS, typeOfService);

    // This comes last, because IP_TOS changes the priority.
    setOption(SOL_SOCKET, SO_PRIORITY, int(inQosOptionsLayer2Pcp(options)));
}

bool Socket::bind(const SocketAddress& address) { return ::bind(descriptor, &address.any, address.length) == 0; }

bool Socket::listen(int backlog) { return ::listen(descriptor, backlog) == 0; }

bool Socket::connect(const SocketAddress& address) {
    return ::connect(descriptor, &address.any, address.length) == 0 || errno == EINPROGRESS;
}

std::optional<InEndpoint> Socket::tryLocalEndpoint(TrStream* trace, const char* function) const {
    SocketAddress address;
    if (getsockname(descriptor, &address.any, &address.length) == 0) return address.endpoint();
    failWithError(trace, function, "getsockname(): -1");
    return std::nullopt;
}

// The system also refuses this for a connection that has been reset, and for a peer on port 0.
std::optional<InEndpoint> Socket::tryRemoteEndpoint(TrStream* trace, const char* function) const {
    SocketAddress address;
    if (getpeername(descriptor, &address.any, &address.length) == 0) return address.endpoint();
    failWithError(trace, function, "getpeername(): -1");
    return std::nullopt;
}
}  // namespace in
