// An IP address and a port as plain bytes, for paths that run for each datagram and must not make objects. It may be
// copied, compared and hashed like a number.
#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <span>
#include <string_view>
#include "in/address/in_address.h"

struct InEndpoint {
    std::array<uint8_t, 16> bytes = {};  // in network order; behind an IPv4 address they are zero
    uint16_t length = 0;                 // of the address: 4 or 16
    uint16_t port = 0;                   // in host order

    InEndpoint() = default;

    InEndpoint(std::span<const uint8_t> address, int64_t port)
        : length(uint16_t(address.size())), port(uint16_t(port)) {
        memcpy(bytes.data(), address.data(), address.size());
    }

    InEndpoint(InAddress* address, int64_t port) : InEndpoint(in::bytes(address), port) {}

    bool isV4() const { return length == 4; }

    std::span<const uint8_t> addressBytes() const { return {bytes.data(), length}; }

    New<InAddress> address() const {
        return isV4() ? inAddressCreateV4(bytes.data()) : inAddressCreateV6(bytes.data());
    }

    // Who is behind the address: an IPv4 address, or the first 48 bits of an IPv6 address, of which one customer has
    // many. Never 0.
    uint64_t party() const {
        uint64_t party = length + 1u;
        for (size_t i = 0; i < (isV4() ? 4 : 6); ++i) party = party << 8 | bytes[i];
        return party;
    }

    auto operator<=>(const InEndpoint&) const = default;
};

template <> struct std::hash<InEndpoint> {
    size_t operator()(const InEndpoint& endpoint) const {
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(&endpoint), sizeof endpoint});
    }
};

static_assert(std::has_unique_object_representations_v<InEndpoint>, "padding would be hashed");
