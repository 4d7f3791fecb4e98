// What the writer and the two captures share when they make up a packet.
#pragma once
#include <array>
#include "in/endpoint/in_endpoint.h"

namespace in {
constexpr int64_t maxIpPacketLength = 65535;

inline int64_t ipHeaderLength(InAddress* address) { return inAddressIsV4(address) ? 20 : 40; }

// The headers of one packet. Numbers are appended big-endian, and cut to the width of their field.
class PacketHeader {
    std::array<uint8_t, 56> room;  // enough for a record header and an IPv6 header
    size_t used = 0;

public:
    void put8(int64_t value) { room.at(used++) = uint8_t(value); }

    void put16(int64_t value) {
        put8(value >> 8);
        put8(value);
    }

    void put32(int64_t value) {
        put16(value >> 16);
        put16(value);
    }

    void put(InAddress* address) {
        for (uint8_t byte : in::bytes(address)) put8(byte);
    }

    const uint8_t* bytes() const { return room.data(); }

    int64_t length() const { return int64_t(used); }
};

// Where a packet comes from and goes to. If only one of the addresses is IPv6, the other is made one, too.
struct PacketRoute {
    Ref<InAddress> source;
    int64_t sourcePort;
    Ref<InAddress> destination;
    int64_t destinationPort;

    PacketRoute(const InEndpoint& from, const InEndpoint& to)
        : source(from.address()), sourcePort(from.port), destination(to.address()), destinationPort(to.port) {
        if (from.isV4() && !to.isV4()) source = inAddressCreateV6FromV4(source);
        if (to.isV4() && !from.isV4()) destination = inAddressCreateV6FromV4(destination);
    }

    int64_t maxPayloadLength(int64_t transportHeaderLength) const {
        return maxIpPacketLength - ipHeaderLength(source) - transportHeaderLength;
    }
};
}  // namespace in
