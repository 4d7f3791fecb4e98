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

public:
    // Takes the next bytes of the connection. False when a hello is longer than a record may be. An honest one has some
    // 2 KB, of which most are its keys.
    bool admits(std::span<const uint8_t> bytes);
};
}  // namespace ins
