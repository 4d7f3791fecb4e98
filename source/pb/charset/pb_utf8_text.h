// Helpers for the parsers that work on UTF-8 bytes. Any thread may call the functions; a PlaceFinder is for one thread.
#pragma once
#include <optional>
#include <string>
#include "pb/base/store/pb_members.h"
#include "pb/base/value/pb_buffer.h"

namespace pb {
// The length in bytes of a character of valid UTF-8, given its first byte.
inline size_t utf8Length(char first) {
    auto byte = uint8_t(first);
    return byte < 0x80 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

// The character that begins at p, in valid UTF-8.
inline uint32_t utf8Char(const char* p) {
    uint32_t ch = 0;
    pbCharsConvertFromUtf8(&ch, 1, reinterpret_cast<const uint8_t*>(p), int64_t(utf8Length(*p)));
    return ch;
}

void appendUtf8(std::string& dest, uint32_t ch);

New<PbString> tryCreateFromUtf8(const uint8_t* bytes, int64_t byteCount);  // null when they are malformed

// Returns the text of a buffer as valid UTF-8 in the shortest form. The view points into the buffer if that holds such
// text already, and otherwise into converted. Returns nothing if the flags make an invalid character an error and there
// is one.
std::optional<std::string_view> utf8Of(PbBuffer* buf, int64_t charset, int64_t flags, std::string& converted);

// Finds the line and column of places in a text, which must outlive it. Ask in ascending order: each answer goes on
// counting where the last one ended, so that all together take one pass.
class PlaceFinder {
    const Ref<PbLocation> origin;
    const char* located;  // lines and columns are counted up to here
    const char* const end;
    const int64_t nlfFlags;
    uint32_t line = 0;
    uint32_t column;

    size_t newlineAt(const char* p) const;

public:
    PlaceFinder(std::string_view text, PbLocation* base, int64_t nlfFlags);
    Place placeOf(const char* p);
};
}  // namespace pb
