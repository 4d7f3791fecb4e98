/*
 * Tells parsers of UTF-32 text which class a character is in and how long a part at the start of
 * the text is. The character tests look into constant sets, and the skip functions measure a
 * prefix with such sets. No state is kept between calls. Lengths and pointers are checked in
 * textOfChars before a character is read.
 */
#include "sipsn/text/sipsn_chars.h"
#include "iri/iri_chars.h"
#include "sipsn/text/sipsn_grammar.h"

using Chars = std::span<const uint32_t>;

constexpr sipsn::CharSet userUnreservedChars = sipsn::CharSet().with("&=+$,;?/");
constexpr sipsn::CharSet hnvUnreservedChars = sipsn::CharSet().with("[]/?:+$");
// Leaves out %, so that sipsn___SkipPvalue stops there and can test the escape;
// sipsn___CharIsParamChar adds it back.
constexpr sipsn::CharSet plainParamChars = sipsn::unreservedChars.with("[]/:&+$");

int sipsn___CharIsDigit(uint32_t ch) { return sipsn::digitChars.has(ch); }

int sipsn___CharIsHexdig(uint32_t ch) { return sipsn::hexChars.has(ch); }

int sipsn___CharIsUnreserved(uint32_t ch) { return sipsn::unreservedChars.has(ch); }

int sipsn___CharIsUserUnreserved(uint32_t ch) { return userUnreservedChars.has(ch); }

int sipsn___CharIsHnvUnreserved(uint32_t ch) { return hnvUnreservedChars.has(ch); }

int sipsn___CharIsParamChar(uint32_t ch) { return plainParamChars.has(ch) || ch == '%'; }

// The token's length when the text begins with it after both were folded, else 0.
static int64_t skipWord(Chars text, const char* token, uint32_t (*fold)(uint32_t)) {
    PB_CHECK( token );
    size_t length = 0;
    // The length is compared before text[length] is read, so a text that ends within the token
    // gives 0, not a partial length. An empty token gives 0 too.
    for (; token[length]; ++length)
        if (length == text.size() || fold(text[length]) != fold(uint8_t(token[length]))) return 0;
    return int64_t(length);
}

int64_t sipsn___SkipChars(const uint32_t* chars, int64_t length, const char* token) {
    return skipWord(sipsn::textOfChars(chars, length), token, [](uint32_t ch) { return ch; });
}

int64_t sipsn___SkipCharsAsciiCaseFold(const uint32_t* chars, int64_t length, const char* token) {
    return skipWord(sipsn::textOfChars(chars, length), token, sipsn::toLower);
}

static int64_t skipAll(const sipsn::CharSet& set, const uint32_t* chars, int64_t length) {
    return int64_t(set.prefixLength(sipsn::textOfChars(chars, length)));
}

int64_t sipsn___SkipHost(const uint32_t* chars, int64_t length) {
    Chars text = sipsn::textOfChars(chars, length);
    if (text.empty() || text[0] != '[') return sipsn___SkipHostname(chars, length);
    // For "[::1]:5060" the set covers three characters, end is 4 and the result 5. "[]" and a
    // missing "]" give 0. Only the characters are tested here, not whether they form an address.
    int64_t end = 1 + skipAll(sipsn::ipv6Chars, chars + 1, length - 1);
    return end > 1 && end < length && chars[end] == ']' ? end + 1 : 0;
}

int64_t sipsn___SkipHostname(const uint32_t* chars, int64_t length) {
    auto isNameChar = [](uint32_t ch) { return sipsn::hostnameChars.has(ch) || iri___CharIsUcschar(ch); };
    Chars text = sipsn::textOfChars(chars, length);
    return std::ranges::find_if_not(text, isNameChar) - text.begin();
}

int64_t sipsn___SkipToken(const uint32_t* chars, int64_t length) { return skipAll(sipsn::tokenChars, chars, length); }

int64_t sipsn___SkipTransport(const uint32_t* chars, int64_t length) { return sipsn___SkipToken(chars, length); }

int64_t sipsn___SkipMethod(const uint32_t* chars, int64_t length) { return sipsn___SkipToken(chars, length); }

int64_t sipsn___SkipPvalue(const uint32_t* chars, int64_t length) {
    Chars rest = sipsn::textOfChars(chars, length);
    while (true) {
        rest = rest.subspan(plainParamChars.prefixLength(rest));
        // Each round either ends here or moves past one whole escape. "a%41%4" gives 4, because
        // the last % lacks a digit.
        if (iri::escapedByte(rest) < 0) return length - std::ssize(rest);
        rest = rest.subspan(3);
    }
}

int64_t sipsn___SkipTtl(const uint32_t* chars, int64_t length) {
    // "1234" gives 3. A negative length stays negative through min and still meets the check.
    return skipAll(sipsn::digitChars, chars, std::min<int64_t>(length, 3));
}
