/*
 * Wraps the kernel's blocking TCP and UDP sockets so that a test can play the far end. Numeric
 * text becomes an Endpoint, bound() or connect() turns that into a descriptor, and the Socket that
 * owns it closes it in its destructor. Reads wait in isReadable() first, so a silent peer costs a
 * limited wait and not a hang. Failures that a test may want to see come back as an unopened
 * Socket, false or an empty string.
 */
#include "support/socket.h"
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

using std::chrono::milliseconds;

namespace {
struct Endpoint {
    union {
        sockaddr any;
        sockaddr_in v4;
        sockaddr_in6 v6 = {};
    };

    // The size of the largest member goes to the kernel for IPv4 too: Linux takes a length beyond
    // sockaddr_in, and calls that fill the address in overwrite it with the real one.
    socklen_t length = sizeof v6;

    Endpoint() {}

    Endpoint(const std::string& address, int port) {
        bool isV6 = address.find(':') != address.npos;
        any.sa_family = isV6 ? AF_INET6 : AF_INET;
        v4.sin_port = htons(uint16_t(port));  // lies at the same place in both
        EXPECT_EQ(inet_pton(any.sa_family, address.c_str(), addressBytes()), 1) << address;
    }

    void* addressBytes() { return any.sa_family == AF_INET6 ? static_cast<void*>(&v6.sin6_addr) : &v4.sin_addr; }

    int port() const { return ntohs(v4.sin_port); }

    std::string address() {
        char text[INET6_ADDRSTRLEN];
        return inet_ntop(any.sa_family, addressBytes(), text, sizeof text);
    }
};
}  // namespace

static Socket bound(int type, const std::string& address, int port) {
    Endpoint local(address, port);
    Socket result(socket(local.any.sa_family, type | SOCK_CLOEXEC, 0));
    // For TCP, so that a port can be bound again while old connections are in TIME_WAIT. On UDP
    // the option would let two sockets share a port unnoticed.
    int isReused = type == SOCK_STREAM;
    setsockopt(result.descriptor(), SOL_SOCKET, SO_REUSEADDR, &isReused, sizeof isReused);
    EXPECT_EQ(bind(result.descriptor(), &local.any, local.length), 0)
        << address << ' ' << port << ": " << strerror(errno);
    return result;
}

// The argument comes by value: the swap leaves the old descriptor in other, whose destructor
// closes it. That is how reset() and vanish() close the connection when they assign an empty
// Socket.
Socket& Socket::operator=(Socket other) {
    std::swap(fd, other.fd);
    return *this;
}

Socket::~Socket() {
    if (isOpen()) close(fd);
}

Socket Socket::udp(int port, const std::string& address) { return bound(SOCK_DGRAM, address, port); }

Socket Socket::listen(int port, const std::string& address) {
    Socket result = bound(SOCK_STREAM, address, port);
    EXPECT_EQ(::listen(result.fd, SOMAXCONN), 0) << strerror(errno);
    return result;
}

Socket Socket::connect(int port, const std::string& address, const std::string& from) {
    Endpoint remote(address, port);
    Socket result = from.empty() ? Socket(socket(remote.any.sa_family, SOCK_STREAM | SOCK_CLOEXEC, 0))
                                 : bound(SOCK_STREAM, from, 0);
    if (::connect(result.fd, &remote.any, remote.length) != 0) return {};
    return result;
}

int Socket::port() const {
    Endpoint local;
    getsockname(fd, &local.any, &local.length);
    return local.port();
}

bool Socket::isReadable(milliseconds limit) const {
    // The end of a stream and an error count as readable as well. A signal starts the limit anew.
    pollfd request = {fd, POLLIN, 0};
    return isOpen() && TEMP_FAILURE_RETRY(poll(&request, 1, int(limit.count()))) == 1;
}

Socket Socket::accept(milliseconds limit) const {
    if (!isReadable(limit)) return {};
    return Socket(accept4(fd, nullptr, nullptr, SOCK_CLOEXEC));
}

bool Socket::send(std::string_view bytes) const {
    do {  // fewer are taken when this program is stopped and goes on
        // Without MSG_NOSIGNAL a broken connection would end the test program with SIGPIPE instead
        // of returning false.
        ssize_t count = ::send(fd, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count < 0) return false;
        bytes.remove_prefix(size_t(count));
    } while (!bytes.empty());
    return true;
}

// Gives an empty string for a timeout, the end of the stream and an error alike; the loops in
// receive() and receiveUntil() stop at it.
static std::string receiveAtMost(const Socket& socket, size_t count, milliseconds limit) {
    if (!socket.isReadable(limit)) return {};
    std::string bytes(count, '\0');
    ssize_t received = recv(socket.descriptor(), bytes.data(), count, 0);
    bytes.resize(received > 0 ? size_t(received) : 0);
    return bytes;
}

std::string Socket::receiveSome(milliseconds limit) const { return receiveAtMost(*this, 65536, limit); }

std::string Socket::receive(size_t count) const {
    std::string all;
    while (all.size() < count) {
        std::string more = receiveAtMost(*this, count - all.size(), patience);
        if (more.empty()) break;
        all += more;
    }
    return all;
}

std::string Socket::receiveUntil(std::string_view end) const {
    std::string all;
    while (!all.ends_with(end)) {
        // Byte by byte, as what follows the end must stay in the socket for the next read. The
        // limit applies to each byte anew.
        std::string byte = receiveAtMost(*this, 1, patience);
        if (byte.empty()) break;
        all += byte;
    }
    return all;
}

bool Socket::waitForClose(milliseconds limit) const {
    char block[16384];
    while (isReadable(limit))
        if (recv(fd, block, sizeof block, 0) <= 0) return true;
    return false;
}

int Socket::unacknowledgedCount() const {
    int count = -1;
    ioctl(fd, TIOCOUTQ, &count);
    return count;
}

void Socket::finishSending() const { shutdown(fd, SHUT_WR); }

void Socket::reset() {
    // Lingering for zero seconds makes close() drop unsent bytes and send RST in place of FIN.
    linger atOnce = {1, 0};
    setsockopt(fd, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    *this = Socket();
}

void Socket::vanish() {
    // A TCP socket in repair mode is closed without FIN or RST, so the peer learns nothing. Linux
    // demands CAP_NET_ADMIN for it.
    int isRepaired = true;
    EXPECT_EQ(setsockopt(fd, IPPROTO_TCP, TCP_REPAIR, &isRepaired, sizeof isRepaired), 0) << strerror(errno);
    *this = Socket();
}

void Socket::sendTo(std::string_view bytes, int port, const std::string& address) const {
    Endpoint remote(address, port);
    EXPECT_EQ(sendto(fd, bytes.data(), bytes.size(), 0, &remote.any, remote.length), ssize_t(bytes.size()))
        << strerror(errno);
}

Socket::Datagram Socket::receiveFrom(milliseconds limit) const {
    if (!isReadable(limit)) return {};
    Endpoint remote;
    std::string bytes(65536, '\0');
    ssize_t received = recvfrom(fd, bytes.data(), bytes.size(), 0, &remote.any, &remote.length);
    if (received < 0) return {};
    bytes.resize(size_t(received));
    return {bytes, remote.address(), remote.port()};
}
