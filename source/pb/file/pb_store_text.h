// The standard text form of stores: a line for each member, with nested stores between braces and lists between
// brackets.
#pragma once
#include "pb/base/store/pb_store.h"
#include "pb/charset/pb_utf8_text.h"
#include "pb/file/pb_store_decode_result.h"

namespace pb {
// From U+0080 on, a control character is C2 and another byte.
inline bool isControl(const char* p) {
    auto byte = uint8_t(*p);
    return byte < 0x20 || byte == 0x7F || (byte == 0xC2 && uint8_t(p[1]) < 0xA0);
}

// U+2028 and U+2029.
inline bool isLineSeparator(const char* p) {
    return uint8_t(*p) == 0xE2 && uint8_t(p[1]) == 0x80 && (uint8_t(p[2]) & 0xFE) == 0xA8;
}

// How a form of text writes what cannot stand in it: the mark and the quotation mark behind a mark; control characters
// and, where they would end a line, line separators as a mark and their number.
struct Escapes {
    char mark, quote;
    const char* number;
};
enum class LineSeparators : bool { plain, escaped };
void appendEscaped(std::string& dest, std::string_view text, const Escapes& escapes, LineSeparators separators);

void writeStoreText(PbStore* store, PbBuffer** buffer, LineSeparators separators = LineSeparators::plain);
New<PbStoreDecodeResult> readStoreText(PbBuffer* buf, PbLocation* baseLocation);
}  // namespace pb
