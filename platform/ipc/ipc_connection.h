// How a call travels: where the server's socket lies, and one connection for each call. Both sides send two numbers and
// then bytes; the numbers tell their lengths.
#pragma once
#include <sys/socket.h>
#include <sys/un.h>
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

struct IpcClientSession;

namespace ipc {
constexpr auto patience = std::chrono::seconds(5);

// The paths of sockets must be short, so this one leads through the open data directory.
struct Place {
    const int directory;  // -1 when there is none
    sockaddr_un address = {AF_UNIX, {}};

    Place();
    Place(const Place&) = delete;
    ~Place();
    int connect() const;  // a new descriptor, or -1 and errno
};

int connect(IpcClientSession* session);

// Whatever does not happen until the deadline fails.
class Connection {
    const int descriptor;
    bool await(short events) const;

public:
    std::chrono::steady_clock::time_point deadline = std::chrono::steady_clock::time_point::max();

    explicit Connection(int descriptor) : descriptor(descriptor) {}  // its own, which does not block; or -1

    Connection(const Connection&) = delete;
    ~Connection();
    void end() const;  // also what another thread is doing with it
    bool send(std::string_view bytes) const;
    bool send(uint32_t first, uint32_t second) const;
    bool receive(size_t length, std::string* bytes) const;
    bool receive(uint32_t* first, uint32_t* second) const;
};
}  // namespace ipc
