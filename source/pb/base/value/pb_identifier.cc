/*
 * Makes 128-bit names from random bytes or from their text, and writes them out again. An
 * identifier keeps just its 16 bytes; the text is built anew on each request. The buffer functions
 * go through the string form, so both forms obey the same rule for digits.
 */
#include "pb/base/value/pb_identifier.h"
#include <array>
#include <cstring>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_random.h"
#include "pb/charset/pb_charset.h"

// The place of a digit here is its value, for writing as well as reading. The digits also ascend
// in ASCII, so texts sort as the bytes do.
constexpr std::string_view digits = "0123456789ABCDEF";
constexpr size_t byteCount = 16;
constexpr size_t digitCount = 2 * byteCount;

struct PbIdentifier : pb::Object<PbIdentifier, pb___sort_PB_IDENTIFIER> {
    std::array<uint8_t, byteCount> bytes = {};  // comparing these gives the same order as comparing the texts

    auto operator<=>(const PbIdentifier&) const = default;

    New<PbString> toString() const {
        uint32_t chs[digitCount];
        for (size_t i = 0; i < bytes.size(); ++i) {
            chs[2 * i] = uint32_t(digits[bytes[i] / 16]);
            chs[2 * i + 1] = uint32_t(digits[bytes[i] % 16]);
        }
        return pbStringCreateFromCharsCopy(chs, digitCount);
    }
};

PB_DEFINE_TYPE(PbIdentifier, pbIdentifier, pb, PB_IDENTIFIER);

New<PbIdentifier> pbIdentifierCreate() {
    Ref<PbIdentifier> id = pb::make<PbIdentifier>();
    pbRandomBytes(id->bytes.data(), int64_t(id->bytes.size()));
    return id;
}

New<PbIdentifier> pbIdentifierTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    std::span<const uint32_t> chs = pb::chars(pbs);
    if (chs.size() != digitCount) return nullptr;
    Ref<PbIdentifier> id = pb::make<PbIdentifier>();
    for (size_t i = 0; i < chs.size(); ++i) {
        // Codes from 0x80 up are refused before the cast to char, which would drop high bits:
        // 0x141 would pass for 0x41, the digit A.
        size_t value = chs[i] < 0x80 ? digits.find(char(chs[i])) : digits.npos;
        if (value == digits.npos) return nullptr;
        // The bytes start as zero and take the high digit first: 7F gives 0 * 16 + 7 = 7, then 7 *
        // 16 + 15 = 127.
        id->bytes[i / 2] = uint8_t(id->bytes[i / 2] * 16 + value);
    }
    return id;
}

New<PbIdentifier> pbIdentifierTryCreateFromBuffer(PbBuffer* buf) {
    PB_CHECK( buf );
    return pbIdentifierTryCreateFromString(Ref(pbCharsetConvertBufferToString(PB_CHARSET_ASCII, buf)));
}

New<PbString> pbIdentifierString(PbIdentifier* id) {
    PB_CHECK( id );
    return id->toString();
}

New<PbBuffer> pbIdentifierBuffer(PbIdentifier* id) {
    PB_CHECK( id );
    return pbCharsetConvertStringToBuffer(PB_CHARSET_ASCII, Ref(id->toString()));
}

uint64_t pb___IdentifierHash(PbIdentifier* id) {
    PB_CHECK( id );
    uint64_t halves[2];
    memcpy(halves, id->bytes.data(), sizeof halves);
    return halves[0] ^ halves[1];
}
