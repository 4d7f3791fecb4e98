#include "in/socket/in_datagram_io.h"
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

bool receiveDatagram(UnixFile* file, InEndpoint* source, uint8_t* bytes, int64_t maxByteCount, int64_t* received) {
    for (int dropped = 0; dropped < maxDroppedInRow; ++dropped) {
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

bool receiveDatagram(UnixFile* file, InUdpAddress** source, uint8_t* bytes, int64_t maxByteCount, int64_t* received) {
    InEndpoint endpoint;
    bool isReceived = receiveDatagram(file, &endpoint, bytes, maxByteCount, received);
    if (isReceived && *source && in___UdpAddressEndpoint(*source) == endpoint) return true;

    pb::release(std::exchange(*source, nullptr));
    if (isReceived) *source = in___UdpAddressCreateFromEndpoint(&endpoint).obj;
    return isReceived;
}
}  // namespace in
