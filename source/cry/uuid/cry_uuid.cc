#include "cry/uuid/cry_uuid.h"
#include <algorithm>
#include <array>
#include "cry/base/cry_random.h"
#include "cry/hash/cry_hash.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"

struct CryUuid : pb::Object<CryUuid, cry___sort_CRY_UUID> {
    std::array<uint8_t, 16> bytes = {};

    auto operator<=>(const CryUuid&) const = default;

    New<PbString> toString() const { return toString(0); }

    New<PbString> toString(int64_t flags) const;

    // Also makes the variant the standard one.
    void setVersion(int64_t version) {
        bytes[6] = uint8_t((bytes[6] & 0x0F) | (version + 1) << 4);
        bytes[8] = uint8_t((bytes[8] & 0x3F) | 0x80);
    }
};

PB_DEFINE_TYPE(CryUuid, cryUuid, cry, CRY_UUID);

New<CryUuid> cryUuidCreateNil() { return pb::make<CryUuid>(); }

New<CryUuid> cryUuidCreate() {
    Ref<CryUuid> uuid = cryUuidCreateNil();
    cryRandomBytes(uuid->bytes.data(), std::ssize(uuid->bytes));
    uuid->setVersion(CRY_UUID_VERSION_RANDOM_NUMBER_BASED);
    return uuid;
}

New<CryUuid> cryUuidCreateFrom(CryUuid* source) {
    PB_CHECK( source );
    return pb::make<CryUuid>(*source);
}

New<CryUuid> cryUuidTryCreateNameBased(CryUuid* space, PbBuffer* name) {
    PB_CHECK( name );
    Ref<PbBuffer> data = cryUuidToBinary(space);
    pbBufferAppend(&data, name);
    Ref<PbBuffer> digest = cryHashTryCompute(CRY_HASH_ALGORITHM_SHA1, data);
    if (!digest) return nullptr;

    Ref<CryUuid> uuid = cryUuidTryCreateFromBinaryBytes(pbBufferBacking(digest), 16);
    uuid->setVersion(CRY_UUID_VERSION_NAME_BASED_SHA1);
    return uuid;
}

New<CryUuid> cryUuidTryCreateNameBasedStringName(CryUuid* space, PbString* name) {
    PB_CHECK( name );
    return cryUuidTryCreateNameBased(space, Ref(pb::buffer(pb::text(name))));
}

static New<CryUuid> known(const char* text) { return cryUuidTryCreateFromStringCstr(text, -1); }

New<CryUuid> cryUuidNamespaceDns() { return known("6ba7b810-9dad-11d1-80b4-00c04fd430c8"); }

New<CryUuid> cryUuidNamespaceUrl() { return known("6ba7b811-9dad-11d1-80b4-00c04fd430c8"); }

New<CryUuid> cryUuidNamespaceOid() { return known("6ba7b812-9dad-11d1-80b4-00c04fd430c8"); }

New<CryUuid> cryUuidNamespaceX500() { return known("6ba7b814-9dad-11d1-80b4-00c04fd430c8"); }

New<CryUuid> cryUuidTryCreateFromBinaryBytes(const uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( bytes || !byteCount );
    if (byteCount != 16) return nullptr;
    Ref<CryUuid> uuid = cryUuidCreateNil();
    std::copy_n(bytes, 16, uuid->bytes.begin());
    return uuid;
}

New<CryUuid> cryUuidTryCreateFromBinary(PbBuffer* buffer) {
    PB_CHECK( buffer );
    return cryUuidTryCreateFromBinaryBytes(pbBufferBacking(buffer), pbBufferLength(buffer));
}

New<PbBuffer> cryUuidToBinary(CryUuid* uuid) {
    PB_CHECK( uuid );
    return pbBufferCreateFromBytesCopy(uuid->bytes.data(), std::ssize(uuid->bytes));
}

int64_t cryUuidVariant(CryUuid* uuid) {
    PB_CHECK( uuid );
    uint8_t byte = uuid->bytes[8];
    if (byte < 0x80) return CRY_UUID_VARIANT_RESERVED_FOR_NCS;
    if (byte < 0xC0) return CRY_UUID_VARIANT_STANDARD;
    if (byte < 0xE0) return CRY_UUID_VARIANT_RESERVED_FOR_MICROSOFT;
    return CRY_UUID_VARIANT_RESERVED_FOR_FUTURE;
}

int64_t cryUuidVersion(CryUuid* uuid) {
    PB_CHECK( uuid );
    int64_t version = (uuid->bytes[6] >> 4) - 1;
    return CRY_UUID_VERSION_OK(version) ? version : -1;
}

// The text.
static constexpr size_t textLength = 36;

// From the inside out.
static constexpr struct Enclosure {
    int64_t flag;
    uint8_t opening;
    uint8_t closing;
} enclosures[] = {
    {CRY_UUID_STRING_FLAG_CURLY_BRACKET, '{', '}'},
    {CRY_UUID_STRING_FLAG_APOSTROPHE, '\'', '\''},
    {CRY_UUID_STRING_FLAG_QUOTATION_MARK, '"', '"'},
};

static bool beginsGroup(size_t byteIndex) {
    return byteIndex == 4 || byteIndex == 6 || byteIndex == 8 || byteIndex == 10;
}

New<PbString> CryUuid::toString(int64_t flags) const {
    const char* digits = flags & CRY_UUID_STRING_FLAG_UPPERCASE ? "0123456789ABCDEF" : "0123456789abcdef";
    char separator = flags & CRY_UUID_STRING_FLAG_LOW_LINE ? '_' : '-';
    std::string text;
    text.reserve(textLength);
    for (size_t i = 0; i < bytes.size(); ++i) {
        if (beginsGroup(i)) text += separator;
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 0x0F];
    }
    for (const Enclosure& enclosure : enclosures)
        if (flags & enclosure.flag) text = char(enclosure.opening) + text + char(enclosure.closing);
    return pb::string(text);
}

New<PbString> cryUuidToStringWithFlags(CryUuid* uuid, int64_t flags) {
    PB_CHECK( uuid );
    return uuid->toString(flags);
}

static bool isEnclosed(std::span<const uint32_t> chars) {
    auto encloses = [&](const Enclosure& e) { return chars.front() == e.opening && chars.back() == e.closing; };
    return chars.size() >= 2 && std::ranges::any_of(enclosures, encloses);
}

New<CryUuid> cryUuidTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbString> text = pbs;
    pbStringTrim(&text);
    std::span<const uint32_t> chars = pb::chars(text);
    while (isEnclosed(chars)) chars = chars.subspan(1, chars.size() - 2);
    if (chars.size() != textLength) return nullptr;

    Ref<CryUuid> uuid = cryUuidCreateNil();
    const uint32_t* next = chars.data();
    for (size_t i = 0; i < uuid->bytes.size(); ++i) {
        if (beginsGroup(i)) {
            if (*next != '-' && *next != '_') return nullptr;
            ++next;
        }
        int64_t value, consumed;
        if (!pbFormatTryDecodeIntChars(next, 2, 16, &value, &consumed) || consumed != 2) return nullptr;
        uuid->bytes[i] = uint8_t(value);
        next += 2;
    }
    return uuid;
}

New<CryUuid> cryUuidTryCreateFromStringCstr(const char* text, int64_t length) {
    return cryUuidTryCreateFromString(Ref(pbStringCreateFromCstr(text, length)));
}

New<CryUuid> cryUuidTryCreateFromStringWcstr(const wchar_t* text, int64_t length) {
    return cryUuidTryCreateFromString(Ref(pbStringCreateFromWcstr(text, length)));
}
