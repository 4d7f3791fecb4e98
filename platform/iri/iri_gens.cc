#include "iri/iri_gens.h"
#include <arpa/inet.h>
#include <algorithm>
#include "iri/iri_chars.h"

using Chars = std::span<const uint32_t>;

// The position of the colon, or -1.
static int64_t schemeLength(Chars chs) {
    if (chs.empty() || !iri::isLetter(chs[0])) return -1;
    auto isInScheme = [](uint32_t ch) {
        return iri::isLetter(ch) || pb::isDigit(ch) || ch == '+' || ch == '-' || ch == '.';
    };
    auto end = std::find_if_not(chs.begin(), chs.end(), isInScheme);
    return end != chs.end() && *end == ':' ? end - chs.begin() : -1;
}

New<PbString> iriGensScheme(PbString* pbs) {
    PB_CHECK( pbs );
    int64_t length = schemeLength(pb::chars(pbs));
    return length < 0 ? nullptr : pbStringCreateFromLeading(pbs, length);
}

New<PbString> iriGensOpaque(PbString* pbs) {
    PB_CHECK( pbs );
    int64_t length = schemeLength(pb::chars(pbs));
    return length < 0 ? nullptr : pbStringCreateFromTrailing(pbs, pbStringLength(pbs) - length - 1);
}

static bool isIpv6(Chars chs) {
    if (!std::all_of(chs.begin(), chs.end(), [](uint32_t ch) { return ch && ch < 0x80; })) return false;
    in6_addr address;
    return inet_pton(AF_INET6, std::string(chs.begin(), chs.end()).c_str(), &address) == 1;
}

static bool mayBeInName(uint32_t ch) {
    constexpr std::u32string_view delimiters = U"!$&'()*+,;=";
    return iri::isUnreserved(ch) || delimiters.find(ch) != delimiters.npos || iri___CharIsUcschar(ch);
}

static bool isName(Chars chs) {
    while (!chs.empty()) {
        bool isEscape = iri::escapedByte(chs) >= 0;
        if (!isEscape && !mayBeInName(chs[0])) return false;
        chs = chs.subspan(isEscape ? 3 : 1);
    }
    return true;
}

int iriGensValidatePart(int64_t part, PbString* pbs) {
    PB_CHECK( part == IRI_GENS_PART_HOST );
    PB_CHECK( pbs );
    Chars chs = pb::chars(pbs);
    bool isLiteral = chs.size() >= 2 && chs.front() == '[' && chs.back() == ']';
    return isLiteral ? isIpv6(chs.subspan(1, chs.size() - 2)) : isName(chs);
}
