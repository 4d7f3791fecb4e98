/*
 * Checks and converts UTF-8 text for parsers and maps places in it to lines and columns. utf8Of
 * lends out the buffer's own bytes when they pass a strict check, and otherwise converts them by
 * way of a string. A PlaceFinder then walks such text forward, keeping its position, line and
 * column between calls.
 */
#include "pb/charset/pb_utf8_text.h"
#include <algorithm>
#include "pb/charset/pb_charset.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/sys/pb_utf8.h"

namespace pb {
void appendUtf8(std::string& dest, uint32_t ch) {
    uint8_t bytes[4];
    dest.append(bytes, bytes + pbCharsConvertToUtf8(bytes, sizeof bytes, &ch, 1, PB_FALSE));
}

New<PbString> tryCreateFromUtf8(const uint8_t* bytes, int64_t byteCount) {
    uint32_t few[1024];
    const uint8_t* end = bytes + byteCount;
    bool isLong = byteCount > std::ssize(few);
    // A character takes at least one byte, so for short input byteCount is room enough. Long input
    // is counted first to allocate just what is needed; the maximum avoids an allocation of size
    // zero.
    int64_t length = isLong ? std::max<int64_t>(utf8Length(bytes, byteCount), 1) : byteCount;
    uint32_t* chars = isLong ? static_cast<uint32_t*>(pbMemAllocN(length, sizeof(uint32_t))) : few;
    auto reached = decodeUtf8Run(bytes, end, chars, chars + length);
    // The string takes over chars here; on failure they are freed below.
    if (reached.in == end && isLong) return pbStringCreateFromCharsUse(chars, length);
    if (isLong) pbMemFree(chars);
    return reached.in == end ? pbStringCreateFromCharsCopy(chars, reached.out - chars) : nullptr;
}

static bool isShortestUtf8(std::string_view text) {
    auto byteAt = [text](size_t i) { return i < text.size() ? uint8_t(text[i]) : uint8_t(0); };
    size_t i = 0;
    while (i < text.size()) {
        // With fewer than eight bytes left, the ones stay and force the bytewise path.
        uint64_t eight = ~0ul;
        if (i + sizeof eight <= text.size()) memcpy(&eight, &text[i], sizeof eight);
        if (!(eight & 0x8080808080808080)) {  // eight ASCII bytes, the usual case
            i += sizeof eight;
            continue;
        }
        uint8_t first = byteAt(i);
        uint8_t second = byteAt(i + 1);
        if ((first >= 0x80 && first < 0xC2) || first > 0xF4) return false;
        // These second bytes would give a longer form than needed, or a value above 0x10FFFF: E0
        // 9F BF is 0x7FF, which fits in two bytes.
        if ((first == 0xE0 && second < 0xA0) || (first == 0xF0 && second < 0x90) || (first == 0xF4 && second > 0x8F))
            return false;
        size_t end = i + utf8Length(text[i]);
        // Past the end byteAt gives 0, which is no continuation byte, so a character cut off there
        // fails.
        while (++i < end)
            if ((byteAt(i) & 0xC0) != 0x80) return false;
    }
    return true;
}

std::optional<std::string_view> utf8Of(PbBuffer* buf, int64_t charset, int64_t flags, std::string& converted) {
    std::string_view text = pb::bytes(buf);
    if (charset == PB_CHARSET_UTF_8 && isShortestUtf8(text)) {
        // The mark is three bytes long, EF BB BF.
        if (text.starts_with("\uFEFF") && !(flags & PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK)) text.remove_prefix(3);
        return text;
    }
    Ref<PbString> pbs = pbCharsetTryConvertBufferToStringWithFlags(charset, buf, flags);
    if (!pbs) return std::nullopt;
    converted = pb::text(pbs);
    return converted;
}

// The base column applies to the first line only, as each newline resets column to 1. Because end
// is computed from located, located must stay declared before it.
PlaceFinder::PlaceFinder(std::string_view text, PbLocation* base, int64_t nlfFlags)
    : origin(pbLocationCreateWithLineOffsetAndColumn(base, 0, -1)),
      located(text.data()),
      end(located + text.size()),
      nlfFlags(nlfFlags),
      column(base && pbLocationHasColumn(base) ? uint32_t(pbLocationColumn(base)) : 1) {}

size_t PlaceFinder::newlineAt(const char* p) const {
    if (*p == '\n') return (nlfFlags & PB_NLF_FLAG_LF) != 0;
    return size_t(pb___NlfFlagsSkipUtf8BytesNlf(reinterpret_cast<const uint8_t*>(p), end - p, nlfFlags, nullptr));
}

Place PlaceFinder::placeOf(const char* p) {
    while (located < p) {
        const char* plain =
            std::find_if(located, p, [](char ch) { return (ch >= '\n' && ch <= '\r') || uint8_t(ch) >= 0x80; });
        column += uint32_t(plain - located);
        located = plain;
        if (located == p) break;
        size_t newline = newlineAt(located);
        if (newline && located + newline <= p) {
            located += newline;
            ++line;
            column = 1;
        } else {
            located += utf8Length(*located);
            ++column;
        }
    }
    return {origin, line, column};
}
}  // namespace pb
