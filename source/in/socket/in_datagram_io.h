// Moves datagrams through a UDP socket. Nothing here locks or allocates for a datagram with a plain address, and
// several threads may use one socket at the same time.
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <functional>
#include "in/endpoint/in_udp_address.h"
#include "unix/unix_file.h"

namespace in {
// A datagram that the system refuses is lost.
void sendDatagram(UnixFile* file, const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount);

// Collects datagrams and sends them with one system call. Their bytes must stay valid until flush() has returned.
class DatagramBlock {
    static constexpr size_t capacity = 64;

    UnixFile* file;
    size_t count = 0;
    mmsghdr headers[capacity];
    iovec payloads[capacity];
    sockaddr_in6 destinations[capacity];

public:
    explicit DatagramBlock(UnixFile* file) : file(file) {}

    void add(const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount);  // a full block is sent
    void flush();
};

// Returns false, with a count of 0, when no datagram is waiting. One from port 0 is dropped: it has no address. It
// keeps the caller's address object if that is the source, and otherwise releases it.
bool receiveDatagram(UnixFile* file, Ref<InUdpAddress>* source, uint8_t* bytes, int64_t maxByteCount,
                     int64_t* received);

// Takes up to 16 datagrams of any length with one system call, and lends each to the function. Returns how many it
// took, those from port 0 included.
using DatagramFunc = std::function<void(const InEndpoint& source, std::string_view bytes)>;
int64_t receiveDatagrams(UnixFile* file, const DatagramFunc& func);
}  // namespace in
