#include "in/socket/in_datagram_io.h"
#include "in/socket/in_scratch.h"
#include "in/socket/in_socket.h"

namespace in {
void sendDatagram(UnixFile* file, const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount) {
    SocketAddress address(destination);
    unixFileSendto(file, bytes, byteCount, nullptr, &address.any, address.length, nullptr);
}

void DatagramBlock::add(const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount) {
    SocketAddress address(destination);
    destinations[count] = address.v6;  // the longer of the two kinds
    payloads[count] = {const_cast<uint8_t*>(bytes), size_t(byteCount)};

    msghdr& header = headers[count].msg_hdr;
    header = {};
    header.msg_name = &destinations[count];
    header.msg_namelen = address.length;
    header.msg_iov = &payloads[count];
    header.msg_iovlen = 1;

    if (++count == capacity) flush();
}

// The system stops at the first datagram that it refuses. The next call begins with that one, and skips it if it fails.
void DatagramBlock::flush() {
    for (size_t done = 0; done < count;) {
        int64_t sent;
        bool isSent = unixFileSendmmsg(file, headers + done, int64_t(count - done), &sent, nullptr);
        done += isSent ? size_t(sent) : 1;
    }
    count = 0;
}

static bool receiveFrom(UnixFile* file, InEndpoint* source, uint8_t* bytes, int64_t maxByteCount, int64_t* received) {
    for (int dropped = 0; dropped < UNIX_FILE_MAX_DROPPED_IN_ROW; ++dropped) {
        SocketAddress address;
        int64_t length = address.length;
        if (!unixFileRecvfrom(file, bytes, maxByteCount, received, &address.any, &length, nullptr)) break;
        if (length == 0) continue;  // what a socket gives that has been shut down
        *source = address.endpoint();
        if (IN_UDP_PORT_OK(source->port)) return true;
    }
    *received = 0;
    return false;
}

bool receiveDatagram(UnixFile* file, Ref<InUdpAddress>* source, uint8_t* bytes, int64_t maxByteCount,
                     int64_t* received) {
    InEndpoint endpoint;
    bool isReceived = receiveFrom(file, &endpoint, bytes, maxByteCount, received);
    if (isReceived && *source && in___UdpAddressEndpoint(*source) == endpoint) return true;

    *source = isReceived ? in___UdpAddressCreateFromEndpoint(&endpoint) : nullptr;
    return isReceived;
}

int64_t receiveDatagrams(UnixFile* file, const DatagramFunc& func) {
    constexpr size_t room = 65536;  // for the longest datagram
    constexpr size_t capacity = Scratch::size / room;
    Scratch scratch;
    SocketAddress sources[capacity];
    iovec payloads[capacity];
    mmsghdr headers[capacity] = {};
    for (size_t i = 0; i < capacity; ++i) {
        payloads[i] = {scratch.bytes() + i * room, room};
        headers[i].msg_hdr.msg_name = &sources[i].any;
        headers[i].msg_hdr.msg_namelen = sources[i].length;
        headers[i].msg_hdr.msg_iov = &payloads[i];
        headers[i].msg_hdr.msg_iovlen = 1;
    }

    int64_t count;
    unixFileRecvmmsg(file, headers, capacity, &count, nullptr);
    for (int64_t i = 0; i < count; ++i) {
        if (headers[i].msg_hdr.msg_namelen == 0) continue;  // what a socket gives that has been shut down
        InEndpoint source = sources[i].endpoint();
        if (IN_UDP_PORT_OK(source.port)) func(source, {static_cast<char*>(payloads[i].iov_base), headers[i].msg_len});
    }
    return count;
}
}  // namespace in
