#include "pb/base/value/pb_identifier.h"
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_random.h"
#include "pb/charset/pb_charset.h"

struct PbIdentifier : pb::Object<PbIdentifier, pb___sort_PB_IDENTIFIER> {
    Ref<PbString> string;

    explicit PbIdentifier(const Ref<PbString>& string) : string(string) {}

    auto operator<=>(const PbIdentifier&) const = default;

    New<PbString> toString() const { return string; }
};

PB_DEFINE_TYPE(PbIdentifier, pbIdentifier, pb, PB_IDENTIFIER);

static bool isDigit(uint32_t ch) { return pb::isDigit(ch) || (ch >= 'A' && ch <= 'F'); }

New<PbIdentifier> pbIdentifierCreate() {
    uint8_t bytes[16];
    pbRandomBytes(bytes, sizeof bytes);
    uint32_t chs[32], *to = chs;
    for (uint8_t byte : bytes) {
        *to++ = uint32_t("0123456789ABCDEF"[byte >> 4]);
        *to++ = uint32_t("0123456789ABCDEF"[byte & 15]);
    }
    return pb::make<PbIdentifier>(Ref(pbStringCreateFromCharsCopy(chs, 32)));
}

New<PbIdentifier> pbIdentifierTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    const uint32_t* chs = pbStringBacking(pbs);
    if (pbStringLength(pbs) != 32 || !std::all_of(chs, chs + 32, isDigit)) return nullptr;
    return pb::make<PbIdentifier>(Ref(pbs));
}

New<PbIdentifier> pbIdentifierTryCreateFromBuffer(PbBuffer* buf) {
    PB_CHECK( buf );
    return pbIdentifierTryCreateFromString(Ref(pbCharsetConvertBufferToString(PB_CHARSET_ASCII, buf)));
}

New<PbString> pbIdentifierString(PbIdentifier* id) {
    PB_CHECK( id );
    return id->string;
}

New<PbBuffer> pbIdentifierBuffer(PbIdentifier* id) {
    PB_CHECK( id );
    return pbCharsetConvertStringToBuffer(PB_CHARSET_ASCII, id->string);
}
