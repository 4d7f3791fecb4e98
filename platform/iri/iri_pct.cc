#include "iri/iri_pct.h"
#include "iri/iri_chars.h"
#include "pb/charset/pb_charset.h"
#include "pb/sys/pb_utf8_strict.h"

static std::string utf8(uint32_t ch) {
    char bytes[4];
    return {bytes, size_t(pbCharsConvertToCstr(bytes, sizeof bytes, &ch, 1, PB_FALSE))};
}

New<PbString> iriPctDecode(PbString* pbs) {
    PB_CHECK( pbs );
    std::string bytes;
    for (auto chs = pb::chars(pbs); !chs.empty();) {
        bool isEscape = chs[0] == '%';
        int byte = iri::escapedByte(chs);
        if (isEscape && byte < 0) return nullptr;
        bytes += isEscape ? std::string(1, char(byte)) : utf8(chs[0]);
        chs = chs.subspan(isEscape ? 3 : 1);
    }
    if (!pb::isStrictUtf8(bytes)) return nullptr;  // "%C0%8D" is an overlong CR
    constexpr int64_t flags = PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER | PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK;
    return pbCharsetTryConvertBufferToStringWithFlags(PB_CHARSET_UTF_8, Ref(pb::buffer(bytes)), flags);
}

New<PbString> iriPctEncode(PbString* pbs) {
    return iri___PctEncodeWithClassifier(pbs, [](uint32_t ch) -> int { return iri::isUnreserved(ch); });
}

New<PbString> iri___PctEncodeWithClassifier(PbString* pbs, int (*classifier)(uint32_t ch)) {
    PB_CHECK( pbs );
    PB_CHECK( classifier );
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (uint32_t ch : pb::chars(pbs)) {
        if (classifier(ch)) {
            text += utf8(ch);
            continue;
        }
        for (uint8_t byte : utf8(ch)) text += {'%', digits[byte >> 4], digits[byte & 15]};
    }
    return pb::string(text);
}
