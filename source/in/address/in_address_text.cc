// Reads and writes the texts of addresses. The reader is our own, because inet_pton refuses lenient forms that stored
// configurations may hold.
#include <algorithm>
#include <array>
#include <optional>
#include "in/address/in_address.h"
#include "iri/iri_gens.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/unicode/pb_unicode_properties.h"

using Chars = std::span<const uint32_t>;

static Chars trimmed(Chars text) {
    while (!text.empty() && pbUnicodeIsWhiteSpace(text.front())) text = text.subspan(1);
    while (!text.empty() && pbUnicodeIsWhiteSpace(text.back())) text = text.first(text.size() - 1);
    return text;
}

// The index of the first such character, or the length of the text.
static size_t find(Chars text, uint32_t ch) { return size_t(std::ranges::find(text, ch) - text.begin()); }

// The value of a hexadecimal digit, or 16 for any other character.
static uint32_t digitValue(uint32_t ch) {
    if (ch >= '0' && ch <= '9') return ch - '0';
    if (ch >= 'a' && ch <= 'f') return ch - 'a' + 10;
    if (ch >= 'A' && ch <= 'F') return ch - 'A' + 10;
    return 16;
}

// Reads a number that may have a sign, white space and any number of digits. Returns -1 unless it is the whole text.
static int64_t readLenientNumber(Chars text, uint32_t base) {
    int64_t value, consumed;
    if (!pbFormatTryDecodeIntChars(text.data(), std::ssize(text), base, &value, &consumed)) return -1;
    return consumed == std::ssize(text) ? value : -1;
}

// The same, but quick for the usual few digits.
static int64_t readNumber(Chars text, uint32_t base) {
    if (text.empty() || text.size() > 4) return readLenientNumber(text, base);
    int64_t value = 0;
    for (uint32_t ch : text) {
        uint32_t digit = digitValue(ch);
        if (digit >= base) return readLenientNumber(text, base);
        value = value * base + digit;
    }
    return value;
}

static std::optional<std::array<uint8_t, 4>> readDottedDecimal(Chars text) {
    std::array<uint8_t, 4> bytes;
    for (size_t i = 0; i < bytes.size(); ++i) {
        size_t end = find(text, '.');
        bool isLast = end == text.size();
        if (isLast != (i == bytes.size() - 1)) return std::nullopt;
        int64_t value = readNumber(text.first(end), 10);
        if (value < 0 || value > 0xFF) return std::nullopt;
        bytes[i] = uint8_t(value);
        if (!isLast) text = text.subspan(end + 1);
    }
    return bytes;
}

namespace {
// The bytes of an IPv6 address, or of the part on one side of its "::".
struct Groups {
    std::array<uint8_t, 16> bytes = {};
    size_t length = 0;

    bool append(std::span<const uint8_t> more) {
        if (length + more.size() > bytes.size()) return false;
        std::ranges::copy(more, bytes.begin() + length);
        length += more.size();
        return true;
    }

    bool readGroup(Chars text) {
        int64_t value = readNumber(text, 16);
        if (value < 0 || value > 0xFFFF) return false;
        return append(std::array{uint8_t(value >> 8), uint8_t(value)});
    }

    // Reads groups between colons. At the end of an address, the last two may be written as an IPv4 address.
    bool read(Chars text, bool endsAddress) {
        if (text.empty()) return true;
        for (size_t end; (end = find(text, ':')) < text.size(); text = text.subspan(end + 1))
            if (!readGroup(text.first(end))) return false;
        if (!endsAddress || find(text, '.') == text.size()) return readGroup(text);
        auto dotted = readDottedDecimal(text);
        return dotted && append(*dotted);
    }
};
}  // namespace

static New<InAddress> readV4(Chars text) {
    auto bytes = readDottedDecimal(text);
    return bytes ? inAddressCreateV4(bytes->data()) : nullptr;
}

static New<InAddress> readV6(Chars text) {
    text = trimmed(text);
    auto gap = std::search_n(text.begin(), text.end(), 2, uint32_t(':'));
    Groups head, tail;
    if (gap == text.end()) {
        if (!head.read(text, true) || head.length != 16) return nullptr;
        return inAddressCreateV6(head.bytes.data());
    }
    if (!head.read({text.begin(), gap}, false) || !tail.read({gap + 2, text.end()}, true)) return nullptr;
    if (head.length + tail.length > 14) return nullptr;  // "::" stands for one group at least
    std::copy_n(tail.bytes.begin(), tail.length, head.bytes.end() - tail.length);
    return inAddressCreateV6(head.bytes.data());
}

New<InAddress> inAddressTryCreateV4FromString(PbString* pbs) { return readV4(pb::chars(pbs)); }

New<InAddress> inAddressTryCreateV6FromString(PbString* pbs) { return readV6(pb::chars(pbs)); }

New<InAddress> inAddressTryCreateFromString(PbString* pbs) {
    Chars text = pb::chars(pbs);
    bool hasColon = find(text, ':') < text.size();
    return hasColon ? readV6(text) : readV4(text);
}

New<InAddress> inAddressTryCreateFromChars(const uint32_t* chs, int64_t length) {
    return inAddressTryCreateFromString(Ref(pbStringCreateFromCharsCopy(chs, length)));
}

New<InAddress> inAddressTryCreateFromCstr(const char* text, int64_t length) {
    return inAddressTryCreateFromString(Ref(pbStringCreateFromCstr(text, length)));
}

New<InAddress> inAddressTryCreateFromWcstr(const wchar_t* text, int64_t length) {
    return inAddressTryCreateFromString(Ref(pbStringCreateFromWcstr(text, length)));
}

New<InAddress> inAddressTryCreateFromHost(PbString* host) {
    PB_CHECK( host );
    if (!iriGensValidatePart(IRI_GENS_PART_HOST, host)) return nullptr;
    Chars text = pb::chars(host);
    bool isBracketed = text.size() >= 2 && text.front() == '[' && text.back() == ']';
    return isBracketed ? readV6(text.subspan(1, text.size() - 2)) : readV4(text);
}

namespace {
// Collects the text of one address.
class Writer {
    std::array<uint32_t, 41> chars;  // eight groups of four digits, seven colons, two brackets
    int64_t length = 0;

public:
    void put(char ch) { chars[length++] = uint32_t(ch); }

    void putDottedDecimal(const uint8_t* bytes) {
        for (int i = 0; i < 4; ++i) {
            if (i > 0) put('.');
            if (bytes[i] >= 100) put(char('0' + bytes[i] / 100));
            if (bytes[i] >= 10) put(char('0' + bytes[i] / 10 % 10));
            put(char('0' + bytes[i] % 10));
        }
    }

    void putGroups(std::span<const uint16_t> groups, int minDigits) {
        for (size_t i = 0; i < groups.size(); ++i) {
            if (i > 0) put(':');
            for (int digit = 3; digit >= 0; --digit) {
                int leading = groups[i] >> (4 * digit);
                if (leading != 0 || digit < minDigits) put("0123456789ABCDEF"[leading & 0xF]);
            }
        }
    }

    // Writes "::" for the longest run of zeros, be it a single one. Among equals the first is taken.
    void putShortenedGroups(std::span<const uint16_t> groups) {
        size_t gapEnd = groups.size(), gapLength = 0;
        for (size_t i = 0, run = 0; i < groups.size(); ++i) {
            run = groups[i] == 0 ? run + 1 : 0;
            if (run <= gapLength) continue;
            gapLength = run;
            gapEnd = i + 1;
        }
        putGroups(groups.first(gapEnd - gapLength), 1);
        if (gapLength == 0) return;
        put(':');
        put(':');
        putGroups(groups.subspan(gapEnd), 1);
    }

    New<PbString> string() const { return pbStringCreateFromCharsCopy(chars.data(), length); }
};
}  // namespace

static std::array<uint16_t, 8> groupsOf(InAddress* address) {
    const uint8_t* bytes = inAddressBacking(address);
    std::array<uint16_t, 8> groups;
    for (size_t i = 0; i < groups.size(); ++i) groups[i] = uint16_t(bytes[2 * i] << 8 | bytes[2 * i + 1]);
    return groups;
}

New<PbString> inAddressToStringShrink(InAddress* address) {
    Writer writer;
    if (inAddressIsV4(address)) writer.putDottedDecimal(inAddressBacking(address));
    else writer.putShortenedGroups(groupsOf(address));
    return writer.string();
}

New<PbString> inAddressToStringExpand(InAddress* address) {
    if (inAddressIsV4(address)) return inAddressToStringShrink(address);
    Writer writer;
    writer.putGroups(groupsOf(address), 4);
    return writer.string();
}

New<PbString> inAddressToHost(InAddress* address) {
    if (inAddressIsV4(address)) return inAddressToStringShrink(address);
    Writer writer;
    writer.put('[');
    writer.putShortenedGroups(groupsOf(address));
    writer.put(']');
    return writer.string();
}
