// Sets up a socket for one of the four back ends: TCP channel, TCP listener, UDP channel and multicast receiver. Where
// a function here writes to a trace, it is told the name of the function in whose name it does so.
#pragma once
#include <netinet/in.h>
#include <cerrno>
#include <optional>
#include "in/endpoint/in_endpoint.h"
#include "in/qos/in_qos_stack.h"
#include "in/stack/in_stack.h"
#include "tr/tr_stream.h"
#include "unix/unix_file.h"

namespace in {
// Marks the stream notable, writes "[function()] what, error: words for the error", and returns false.
bool failWithError(TrStream* trace, const char* function, const char* what, int64_t error = errno);

// An endpoint as system calls want it.
struct SocketAddress {
    union {
        sockaddr any;
        sockaddr_in v4;
        sockaddr_in6 v6 = {};
    };

    socklen_t length = sizeof v6;

    SocketAddress() = default;
    explicit SocketAddress(const InEndpoint& endpoint, uint32_t scopeId = 0);

    InEndpoint endpoint() const;  // its port may be 0
};

// What a stack offers a new socket, read at one moment.
struct LocalSide {
    Ref<InOptions> options;
    Ref<InAddress> address;
    Ref<InNwInterface> interface;
    uint32_t scopeId = 0;

    bool tryRead(InStack* stack, TrStream* trace, const char* function);  // false while the stack is down

    // A link-local IPv6 address can be bound only with the index of its interface. Others need nothing.
    bool tryResolveScopeId(TrStream* trace, const char* function);

    SocketAddress at(int64_t port) const { return SocketAddress({address, port}, scopeId); }
};

template <class T> bool setOption(int descriptor, int level, int name, const T& value) {
    return setsockopt(descriptor, level, name, &value, sizeof value) == 0;
}

// Owns a descriptor until a file takes it over, so that every path that fails closes it. Where a result is false or
// nothing, errno tells why.
class Socket {
    int descriptor = UNIX_FILE_DESCRIPTOR_INVALID;

public:
    Socket() = default;

    explicit Socket(int descriptor) : descriptor(descriptor) {}

    Socket(const Socket&) = delete;

    ~Socket() { close(); }

    // A non-blocking socket of type SOCK_STREAM or SOCK_DGRAM, for the IP version of the address.
    bool tryOpen(InAddress* address, int type, TrStream* trace, const char* function);

    bool isOpen() const { return UNIX_FILE_DESCRIPTOR_OK(descriptor); }

    int number() const { return descriptor; }

    void close();

    template <class T> bool setOption(int level, int name, const T& value) {
        return in::setOption(descriptor, level, name, value);
    }

    void setQos(InQosStack* optionalQosStack, InAddress* localAddress);

    bool bind(const SocketAddress& address);
    bool listen(int backlog);
    bool connect(const SocketAddress& address);  // also true while the connection is on its way

    std::optional<InEndpoint> tryLocalEndpoint(TrStream* trace, const char* function) const;
    std::optional<InEndpoint> tryRemoteEndpoint(TrStream* trace, const char* function) const;

    // These give the descriptor away. The use is made of UNIX_FILE_FLAG_* bits.
    int takeDescriptor() { return std::exchange(descriptor, UNIX_FILE_DESCRIPTOR_INVALID); }

    New<UnixFile> intoFile(int64_t use) { return unixFileCreate(takeDescriptor(), use | 3); }
};
}  // namespace in
