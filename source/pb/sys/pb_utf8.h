// UTF-8 at full speed, as far as text is well-formed: overlong forms and surrogates are characters like others.
#pragma once
#include <cstdint>

namespace pb {
template <class In, class Out> struct Reached {
    const In* in;
    Out* out;
};

// Both stop before what is malformed or cut off, and before a character that may not fit.
Reached<uint8_t, uint32_t> decodeUtf8Run(const uint8_t* in, const uint8_t* inEnd, uint32_t* out, uint32_t* outEnd);
Reached<uint32_t, uint8_t> encodeUtf8Run(const uint32_t* in, const uint32_t* inEnd, uint8_t* out, uint8_t* outEnd);

int64_t utf8Length(const uint8_t* bytes, int64_t byteCount);  // in code points, when all of them are valid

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
