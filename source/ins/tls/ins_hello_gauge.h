// Reads how long a client's hello is going to be. OpenSSL reserves that room at once, up to 175 KB, so thousands of
// clients that announce much and send little would take gigabytes.
#pragma once
#include <cstddef>
#include <cstdint>
#include <span>

namespace ins {
class HelloGauge {
    uint64_t recordHeader = 0;
    int recordHeaderSize = 0;
    size_t recordLeft = 0;
    uint32_t messageHeader = 0;
    int messageHeaderSize = 0;
    size_t messageLeft = 0;
    const size_t maxSize;

public:
    explicit HelloGauge(size_t maxSize) : maxSize(maxSize) {}

    // Takes the next bytes of the connection. False when a hello is going to be too long.
    bool admits(std::span<const uint8_t> bytes);
};
}  // namespace ins
