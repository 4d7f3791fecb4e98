// The header of a frame (RFC 6455, section 5.2), for this module only.
#pragma once
#include <cstddef>
#include <cstdint>

namespace inws {
// In its first byte.
constexpr uint8_t finalBit = 0x80;
constexpr uint8_t opcodeBits = 0x0F;
constexpr uint8_t controlBit = 0x08;
constexpr uint8_t textOpcode = 0x01;
constexpr uint8_t binaryOpcode = 0x02;

// In its second byte. The short length is the length itself, or tells that one of 16 or 64 bits follows.
constexpr uint8_t maskBit = 0x80;
constexpr uint8_t shortLengthBits = 0x7F;
constexpr uint8_t maxShortLength = 125;
constexpr uint8_t sixteenBitsFollow = 126;
constexpr uint8_t sixtyFourBitsFollow = 127;

constexpr size_t maskSize = 4;
}  // namespace inws
