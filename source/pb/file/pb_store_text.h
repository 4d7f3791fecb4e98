// The standard text form of stores, in UTF-8: a line "address value" for each member, with nested stores between braces
// and lists between brackets. "#" begins a comment. For use inside module pb; modules use pb_store_encoding.h. Any
// thread may call.
#pragma once
#include "pb/base/store/pb_store.h"
#include "pb/charset/pb_utf8_text.h"
#include "pb/file/pb_store_decode_result.h"

namespace pb {
// Whether the character at p, in valid UTF-8, is a control character: up to U+001F, or U+007F to U+009F.
inline bool isControl(const char* p) {
    auto byte = uint8_t(*p);
    return byte < 0x20 || byte == 0x7F || (byte == 0xC2 && uint8_t(p[1]) < 0xA0);
}

// Whether it is U+2028 or U+2029.
inline bool isLineSeparator(const char* p) {
    return uint8_t(*p) == 0xE2 && uint8_t(p[1]) == 0x80 && (uint8_t(p[2]) & 0xFE) == 0xA8;
}

constexpr std::string_view utf8ByteOrderMark = "\uFEFF";

// How a text format escapes characters.
struct Escapes {
    char mark;           // begins an escape, and is itself written twice
    char quote;          // is written after a mark
    const char* number;  // the printf format for the code of a control character, which is written after a mark
};

// Whether U+2028 and U+2029 are escaped like control characters. In a header they must be, or they would end a line.
enum class LineSeparators : bool { plain, escaped };

void appendEscaped(std::string& dest, std::string_view text, const Escapes& escapes, LineSeparators separators);

// Appends the text to *buffer.
void writeStoreText(PbStore* store, Ref<PbBuffer>* buffer, LineSeparators separators = LineSeparators::plain);

// Never returns null. Stores may be nested 100 deep. baseLocation may be null.
New<PbStoreDecodeResult> readStoreText(PbBuffer* buf, PbLocation* baseLocation);
}  // namespace pb
