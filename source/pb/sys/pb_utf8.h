// The fast inner loops of module pb's UTF-8 converters. They handle only well-formed text, and leave the rest to their
// caller. Overlong forms and surrogates count as well-formed. Any thread may call; no argument is checked.
#pragma once
#include <cstdint>

namespace pb {
// How far a conversion got: the first element that it did not read, and the end of its result.
template <class In, class Out> struct Reached {
    const In* in;
    Out* out;
};

// Both stop at the end of the input, before a character that is malformed or cut off, or when the next one might not
// fit. They may overwrite the output beyond their result, up to outEnd.
Reached<uint8_t, uint32_t> decodeUtf8Run(const uint8_t* in, const uint8_t* inEnd, uint32_t* out, uint32_t* outEnd);
Reached<uint32_t, uint8_t> encodeUtf8Run(const uint32_t* in, const uint32_t* inEnd, uint8_t* out, uint8_t* outEnd);

// The number of code points in well-formed UTF-8.
int64_t utf8Length(const uint8_t* bytes, int64_t byteCount);

// Writes the 1 to 4 bytes of a code point, and returns their end.
[[gnu::always_inline]] inline uint8_t* encodeUtf8(uint32_t ch, uint8_t* out) {
    auto continuation = [ch](int shift) { return uint8_t(0x80 | (ch >> shift & 0x3F)); };
    if (ch < 0x80) {
        *out++ = uint8_t(ch);
    } else if (ch < 0x800) {
        *out++ = uint8_t(0xC0 | ch >> 6);
        *out++ = continuation(0);
    } else if (ch < 0x10000) {
        *out++ = uint8_t(0xE0 | ch >> 12);
        *out++ = continuation(6);
        *out++ = continuation(0);
    } else {
        *out++ = uint8_t(0xF0 | ch >> 18);
        *out++ = continuation(12);
        *out++ = continuation(6);
        *out++ = continuation(0);
    }
    return out;
}
}  // namespace pb
