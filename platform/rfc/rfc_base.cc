#include "rfc/rfc_base.h"
#include <array>
#include "pb/io/pb_nlf_flags.h"
#include "rfc/rfc_base_options.h"

struct Base {
    std::string_view digits;
    uint32_t bits;   // of a digit
    size_t group;    // how many digits make whole bytes
    size_t padding;  // how many of them may be padding
    std::array<int8_t, 128> values{};

    constexpr Base(std::string_view digits, uint32_t bits, size_t group, size_t padding)
        : digits(digits), bits(bits), group(group), padding(padding) {
        values.fill(-1);
        for (size_t i = 0; i < digits.size(); ++i) values[digits[i]] = int8_t(i % (1 << bits));
    }

    template <class Char> int valueOf(Char digit) const { return digit < values.size() ? values[digit] : -1; }
};

static constexpr Base base16("0123456789ABCDEF0123456789abcdef", 4, 2, 0);
static constexpr Base base64("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/", 6, 4, 2);

static const Base& baseOf(int64_t encoding) { return encoding == RFC_BASE_16 ? base16 : base64; }

static std::string encode(std::string_view bytes, const Base& base) {
    std::string text;
    text.reserve((bytes.size() * 8 / base.bits / base.group + 1) * base.group);
    const uint32_t mask = (1 << base.bits) - 1;
    uint32_t bits = 0;
    uint32_t count = 0;  // of the lowest bits, which are not written yet
    for (uint8_t byte : bytes) {
        bits = bits << 8 | byte;
        count += 8;
        while (count >= base.bits) {
            count -= base.bits;
            text += base.digits[bits >> count & mask];
        }
    }
    if (count) text += base.digits[bits << (base.bits - count) & mask];
    while (text.size() % base.group) text += '=';
    return text;
}

template <class Char> static New<PbBuffer> decode(std::span<const Char> text, const Base& base) {
    if (text.size() % base.group) return nullptr;
    for (size_t i = 0; i < base.padding && !text.empty() && text.back() == '='; ++i) text = text.first(text.size() - 1);
    std::string bytes;
    bytes.reserve(text.size() * base.bits / 8);
    uint32_t bits = 0;
    uint32_t count = 0;  // of the lowest bits, which are not written yet
    for (Char digit : text) {
        int value = base.valueOf(digit);
        if (value < 0) return nullptr;
        bits = bits << base.bits | uint32_t(value);
        count += base.bits;
        if (count >= 8) {
            count -= 8;
            bytes += char(bits >> count);
        }
    }
    return pb::buffer(bytes);
}

New<PbString> rfcBaseEncodeToString(PbBuffer* buf, int64_t encoding) {
    PB_CHECK( buf );
    PB_CHECK( RFC_BASE_OK( encoding ) );
    return pb::string(encode(pb::bytes(buf), baseOf(encoding)));
}

New<PbBuffer> rfcBaseEncodeWithOptions(PbBuffer* buf, int64_t encoding, RfcBaseOptions* opt) {
    PB_CHECK( buf );
    PB_CHECK( RFC_BASE_OK( encoding ) );
    std::string text = encode(pb::bytes(buf), baseOf(encoding));
    std::string end = pb::text(Ref(pbNlfFlagsNlfString(rfcBaseOptionsOutputNlf(opt))));
    size_t length = rfcBaseOptionsOutputLineLength(opt);
    std::string lines;
    for (size_t start = 0; start < text.size();) {
        std::string_view line = std::string_view(text).substr(start, length ? length : text.npos);
        start += line.size();
        lines += line;
        if (start < text.size() || rfcBaseOptionsFlags(opt) & RFC_BASE_FLAG_END_LAST_LINE) lines += end;
    }
    return pb::buffer(lines);
}

New<PbBuffer> rfcBaseTryDecode(PbBuffer* buf, int64_t encoding) {
    PB_CHECK( buf );
    PB_CHECK( RFC_BASE_OK( encoding ) );
    return decode(std::span(pbBufferBacking(buf), size_t(pbBufferLength(buf))), baseOf(encoding));
}

New<PbBuffer> rfcBaseTryDecodeString(PbString* pbs, int64_t encoding) {
    PB_CHECK( pbs );
    PB_CHECK( RFC_BASE_OK( encoding ) );
    return decode(pb::chars(pbs), baseOf(encoding));
}
