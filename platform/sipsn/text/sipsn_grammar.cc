/*
 * Holds the checks and conversions that the rest of the module builds on: views over C arguments,
 * and tests for versions, addresses, hosts and IRIs. The tests read from left to right with a
 * Scanner or match a whole text against a CharSet, and accept only when nothing is left over. They
 * report failure by their result, while textOfCstr and textOfChars end the process on bad
 * arguments.
 */
#include "sipsn/text/sipsn_grammar.h"
#include <arpa/inet.h>
#include "iri/iri_chars.h"
#include "pb/sys/pb_utf8_strict.h"
#include "sipsn/text/sipsn_scanner.h"

std::string sipsn::lowerCase(std::string_view text) {
    std::string result(text);
    for (char& ch : result) ch = char(toLower(uint8_t(ch)));
    return result;
}

std::string_view sipsn::textOfCstr(const char* text, int64_t length) {
    PB_CHECK( length >= -1 );
    // Null is accepted only with length 0, so null with -1 fails before a NUL is searched for.
    PB_CHECK( text || length == 0 );
    return length == -1 ? std::string_view(text) : std::string_view(text, size_t(length));
}

std::span<const uint32_t> sipsn::textOfChars(const uint32_t* chars, int64_t length) {
    PB_CHECK( length >= 0 );
    PB_CHECK( chars || length == 0 );
    return {chars, size_t(length)};
}

bool sipsn::hasNoLineBreak(std::string_view text) {
    return text.find('\r') == text.npos && text.find('\n') == text.npos;
}

bool sipsn::isVersionNumber(std::string_view text) {
    Scanner scanner(text);
    return !scanner.take(digitChars).empty() && scanner.accept('.') && digitChars.spells(scanner.rest());
}

bool sipsn::isSipVersion(std::string_view text) {
    // The second substr needs at least four characters, which the first comparison has proved by
    // then.
    return equalsWithoutCase(text.substr(0, 4), "SIP/") && isVersionNumber(text.substr(4));
}

bool sipsn::parseIpv4(std::string_view text, uint8_t* bytes) {
    Scanner scanner(text);
    for (int i = 0; i < 4; ++i) {
        if (i > 0 && !scanner.accept('.')) return false;
        // An empty part gives -1, so "1..2.3" fails. Leading zeros are read as decimal. On failure
        // some bytes may already be written.
        int64_t number = parseNumber(scanner.take(digitChars), 255);
        if (number < 0) return false;
        bytes[i] = uint8_t(number);
    }
    return scanner.atEnd();
}

bool sipsn::parseIpv6(std::string_view text, uint8_t* bytes) {
    // The set comes first because it excludes NUL, at which inet_pton would stop and overlook the
    // rest.
    return ipv6Chars.spells(text) && inet_pton(AF_INET6, std::string(text).c_str(), bytes) == 1;
}

bool sipsn::isHost(std::string_view text) {
    if (!text.starts_with('[')) return hostnameChars.spells(text);
    uint8_t bytes[16];
    // A lone "[" fails ends_with, so size() - 2 can't wrap around.
    return text.ends_with(']') && parseIpv6(text.substr(1, text.size() - 2), bytes);
}

// The length of the escape or the letter beyond ASCII that the text begins with, else 0.
static size_t unusualIriCharLength(std::string_view text) {
    if (text[0] == '%') return text.size() >= 3 && sipsn::hexChars.spells(text.substr(1, 2)) ? 3 : 0;
    size_t length = pb::strictUtf8CharLength(text);
    uint32_t ch = 0;
    pbCharsConvertFromCstr(&ch, 1, text.data(), int64_t(length));
    return iri___CharIsUcschar(ch) ? length : 0;
}

bool sipsn::isIri(std::string_view text) {
    static constexpr CharSet schemeChars = alphanumChars.with("+-.");
    static constexpr CharSet plainChars = uriChars.with("[]#");

    Scanner scanner(text);
    std::string_view scheme = scanner.take(schemeChars);
    // Something must follow the colon: "sip:" is no IRI.
    if (scheme.empty() || !letterChars.has(scheme[0]) || !scanner.accept(':') || scanner.atEnd()) return false;
    while (true) {
        scanner.take(plainChars);
        if (scanner.atEnd()) return true;
        // A % is not in plainChars and therefore ends up here, where its two digits are tested.
        size_t length = unusualIriCharLength(scanner.rest());
        if (length == 0) return false;
        scanner.take(length);
    }
}
