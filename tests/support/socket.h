// Plain sockets as the far end of a test. Addresses are numeric, of either version.
#pragma once
#include <string>
#include <utility>
#include "support/waiting.h"

// A blocking socket, whose reads wait for a limited time. A call of the system that must work and doesn't fails the
// test.
class Socket {
    int fd = -1;

public:
    struct Datagram {
        std::string bytes;
        std::string address;
        int port = -1;  // -1 when none came in time
    };

    Socket() = default;

    explicit Socket(int descriptor) : fd(descriptor) {}

    Socket(Socket&& other) : fd(std::exchange(other.fd, -1)) {}

    Socket& operator=(Socket other);
    ~Socket();

    // Port 0 lets the kernel choose.
    static Socket udp(int port = 0, const std::string& address = "127.0.0.1");
    static Socket listen(int port = 0, const std::string& address = "127.0.0.1");
    // Not open when the connection is refused.
    static Socket connect(int port, const std::string& address = "127.0.0.1", const std::string& from = "");

    bool isOpen() const { return fd >= 0; }

    int descriptor() const { return fd; }

    int port() const;
    bool isReadable(std::chrono::milliseconds limit = patience) const;

    // Connections.
    Socket accept(std::chrono::milliseconds limit = patience) const;            // not open when nobody came
    bool send(std::string_view bytes) const;                                    // false when the connection is broken
    std::string receiveSome(std::chrono::milliseconds limit = patience) const;  // empty at the end, or after the limit
    std::string receive(size_t count) const;                                    // fewer only when no more come
    std::string receiveUntil(std::string_view end) const;                       // with it, and no byte more
    bool waitForClose(std::chrono::milliseconds limit = patience) const;        // throws away what comes before
    int unacknowledgedCount() const;                                            // of the bytes that were sent
    void finishSending() const;
    void reset();   // breaks the connection off
    void vanish();  // closes without a word, as if the machine had lost its power

    // Datagrams.
    void sendTo(std::string_view bytes, int port, const std::string& address = "127.0.0.1") const;
    Datagram receiveFrom(std::chrono::milliseconds limit = patience) const;
};
