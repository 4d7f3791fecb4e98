// What readers of UTF-8 share.
#pragma once
#include <optional>
#include <string>
#include "pb/base/store/pb_members.h"
#include "pb/base/value/pb_buffer.h"

namespace pb {
// The bytes of a character in valid UTF-8, by the first of them.
inline size_t utf8Length(char first) {
    auto byte = uint8_t(first);
    return byte < 0x80 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

inline uint32_t utf8Char(const char* p) {
    uint32_t ch = 0;
    pbCharsConvertFromUtf8(&ch, 1, reinterpret_cast<const uint8_t*>(p), int64_t(utf8Length(*p)));
    return ch;
}

void appendUtf8(std::string& dest, uint32_t ch);

New<PbString> tryCreateFromUtf8(const uint8_t* bytes, int64_t byteCount);  // null when they are malformed

// The text of a buffer in valid UTF-8 of the shortest form: its own bytes where they are that, else converted. None
// when the flags make an invalid character an error and there is one.
std::optional<std::string_view> utf8Of(PbBuffer* buf, int64_t charset, int64_t flags, std::string& converted);

// Tells where in a text something stands. Each answer goes on where the last one ended, so all of them together take
// one pass.
class PlaceFinder {
    const Ref<PbLocation> origin;
    const char* located;  // lines and columns are counted up to here
    const char* const end;
    const int64_t nlfFlags;
    uint32_t line = 0, column;

    size_t newlineAt(const char* p) const;

public:
    PlaceFinder(std::string_view text, PbLocation* base, int64_t nlfFlags);
    Place placeOf(const char* p);
};
}  // namespace pb
