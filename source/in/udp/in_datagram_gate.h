// What each datagram of a UDP channel or a multicast receiver passes: the filter and the trace. Several threads may
// call at the same time. Nothing here locks or allocates for an admitted datagram, unless a trace wants every byte.
#pragma once
#include <atomic>
#include "in/channel/in_channel_parts.h"
#include "in/endpoint/in_udp_packet.h"
#include "in/socket/in_scratch.h"

namespace in {
class DatagramGate {
    const ChannelParts& parts;
    const char* receiveFunction;           // its name in a trace
    std::atomic<size_t> lastRejected = 0;  // the hash of an address
    std::atomic<int64_t> largestMaximum = 0;

    bool isAdmitted(const InEndpoint& remote) const;
    void showRejected(const InEndpoint& remote);
    int64_t raiseMaximum(int64_t optionalMaxByteCount);

public:
    DatagramGate(const ChannelParts& parts, const char* receiveFunction)
        : parts(parts), receiveFunction(receiveFunction) {}

    bool admitsOutgoing(const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount);
    bool admitsIncoming(const InEndpoint& source, const uint8_t* bytes, int64_t byteCount);

    // Makes a packet of what the owner's ReceiveBytes function gives, which is offered the largest maximum so far.
    template <class Owner>
    New<InUdpPacket> receivePacket(Owner* owner,
                                   int (*receiveBytes)(Owner*, Ref<InUdpAddress>*, uint8_t*, int64_t, int64_t*),
                                   int64_t optionalMaxByteCount) {
        Scratch scratch;
        Ref<InUdpAddress> source;
        int64_t received;
        if (!receiveBytes(owner, &source, scratch.bytes(), raiseMaximum(optionalMaxByteCount), &received))
            return nullptr;
        return inUdpPacketCreateWithPayloadBytes(source, scratch.bytes(), received);
    }
};
}  // namespace in
