// The strict test for UTF-8 that comes from the network. Any thread may call, with any bytes.
#pragma once
#include <cstdint>
#include <cstring>
#include <string_view>

namespace pb {
// The length in bytes of the first character, or 0 if there is none or it is not well-formed by RFC 3629.
inline size_t strictUtf8CharLength(std::string_view bytes) {
    if (bytes.empty()) return 0;
    auto first = uint8_t(bytes[0]);
    if (first < 0x80) return 1;
    if (first < 0xC2 || first > 0xF4) return 0;
    size_t length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    if (bytes.size() < length) return 0;
    for (size_t i = 1; i < length; ++i)
        if ((uint8_t(bytes[i]) & 0xC0) != 0x80) return 0;

    auto second = uint8_t(bytes[1]);
    bool isOverlong = (first == 0xE0 && second < 0xA0) || (first == 0xF0 && second < 0x90);
    bool isSurrogate = first == 0xED && second >= 0xA0;
    bool isBeyondUnicode = first == 0xF4 && second >= 0x90;
    return isOverlong || isSurrogate || isBeyondUnicode ? 0 : length;
}

// Removes blocks of so many 8-byte words from the front, for as long as they are ASCII.
template <size_t wordCount> void skipAsciiWords(std::string_view& bytes) {
    uint64_t words[wordCount];
    while (bytes.size() >= sizeof words) {
        memcpy(words, bytes.data(), sizeof words);
        uint64_t all = 0;
        for (uint64_t word : words) all |= word;
        if (all & 0x8080808080808080) return;
        bytes.remove_prefix(sizeof words);
    }
}

// Whether the bytes are UTF-8 in its shortest form, without surrogates. The readers of this module are lenient on
// purpose and decode C0 8D C0 8A to CR LF, so a stranger's bytes pass this test before they are made a string.
inline bool isStrictUtf8(std::string_view bytes) {
    skipAsciiWords<4>(bytes);  // most texts are nothing else
    for (skipAsciiWords<1>(bytes); !bytes.empty(); skipAsciiWords<1>(bytes)) {
        size_t length = strictUtf8CharLength(bytes);
        if (length == 0) return false;
        bytes.remove_prefix(length);
    }
    return true;
}
}  // namespace pb
