// The transport: a local socket in the data directory, and one connection for each call. Each side sends two 32-bit
// numbers in network byte order, and then bytes. The caller sends the lengths of the name and of the payload, then
// both. The server sends whether the call succeeded and the length of its payload, then that.
#pragma once
#include <sys/socket.h>
#include <sys/un.h>
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

struct IpcClientSession;

namespace ipc {
// How long the server waits for a whole request, and for its answer to be taken.
constexpr auto patience = std::chrono::seconds(5);

// Where the server's socket lies. The path of a socket must be short, so this one leads through a descriptor of the
// open data directory.
struct Place {
    const int directory;  // -1 when there is none
    sockaddr_un address = {AF_UNIX, {}};

    Place();
    Place(const Place&) = delete;
    ~Place();
    int connect() const;  // a new descriptor, or -1 and errno
};

int connect(IpcClientSession* session);

// One thread at a time sends and receives. These calls block, and return false if the connection breaks or the deadline
// passes.
class Connection {
    const int descriptor;
    bool await(short events) const;

public:
    std::chrono::steady_clock::time_point deadline = std::chrono::steady_clock::time_point::max();

    // Takes over the descriptor, which must be non-blocking. With -1, everything fails.
    explicit Connection(int descriptor) : descriptor(descriptor) {}

    Connection(const Connection&) = delete;
    ~Connection();

    // Shuts the connection down. Another thread may call this to interrupt a send or receive.
    void end() const;

    bool send(std::string_view bytes) const;
    bool send(uint32_t first, uint32_t second) const;
    bool receive(size_t length, std::string* bytes) const;
    bool receive(uint32_t* first, uint32_t* second) const;
};
}  // namespace ipc
