// The mapping tables of the single-byte charsets, which tools/unicode_tables.cc writes when the system is built. Their
// numbers are those of PB_CHARSET_.
#pragma once
#include <cstdint>

namespace pb::singlebyte {
constexpr uint32_t charsetCount = 44;
constexpr uint16_t undefined = 0xFFFD;  // in no charset

#pragma GCC visibility push(hidden)
extern const uint16_t charTable[];   // the code point of each byte, 256 for a charset
extern const uint8_t columnTable[];  // for every 128 code points a row of blockTable
extern const uint8_t blockTable[];   // for each charset the number of a block of byteTable
extern const uint8_t byteTable[];    // the only byte that may stand for a code point
#pragma GCC visibility pop

inline uint8_t candidateByte(uint32_t charset, uint32_t ch) {
    return byteTable[blockTable[columnTable[ch / 128] * charsetCount + charset] * 128 + ch % 128];
}
inline bool findByte(uint32_t charset, uint32_t ch, uint8_t* byte) {
    if (ch > 0xFFFF) return false;
    uint8_t candidate = candidateByte(charset, ch);
    if (charTable[charset * 256 + candidate] != ch) return false;
    *byte = candidate;
    return true;
}
}  // namespace pb::singlebyte
