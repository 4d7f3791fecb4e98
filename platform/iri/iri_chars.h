// The characters of an IRI.
#pragma once
#include <span>
#include "pb/sys/pb_chars.h"

extern "C" {
// Whether a character beyond ASCII may stand in an IRI without an escape.
int iri___CharIsUcschar(uint32_t ch);

// Returns how many digits the text begins with, perhaps 0. A negative length ends the process.
int64_t iri___SkipPort(const uint32_t* chs, int64_t length);
}

namespace iri {
constexpr bool isLetter(uint32_t ch) { return pb::isLower(ch) || pb::isUpper(ch); }

constexpr bool isUnreserved(uint32_t ch) {
    return isLetter(ch) || pb::isDigit(ch) || ch == '-' || ch == '.' || ch == '_' || ch == '~';
}

constexpr int hexValue(uint32_t ch) {  // -1 for what is no digit
    if (pb::isDigit(ch)) return int(ch - '0');
    ch |= 0x20;
    return ch >= 'a' && ch <= 'f' ? int(ch - 'a' + 10) : -1;
}

// What a "%" and two digits at the beginning stand for, or -1.
constexpr int escapedByte(std::span<const uint32_t> chs) {
    if (chs.size() < 3 || chs[0] != '%' || hexValue(chs[1]) < 0 || hexValue(chs[2]) < 0) return -1;
    return hexValue(chs[1]) << 4 | hexValue(chs[2]);
}
}  // namespace iri
