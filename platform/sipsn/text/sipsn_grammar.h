// The smallest parts of the grammar of RFC 3261, for this module only. Inside the module a text is UTF-8 in a
// std::string; it becomes a PbString when a getter hands it out.
#pragma once
#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include "pb/base/text/pb_string.h"

namespace sipsn {
// A set of ASCII characters.
class CharSet {
    std::array<bool, 256> members = {};

public:
    constexpr CharSet with(std::string_view more) const {
        CharSet result = *this;
        for (char ch : more) result.members[uint8_t(ch)] = true;
        return result;
    }

    constexpr bool has(char ch) const { return members[uint8_t(ch)]; }

    constexpr bool has(uint32_t ch) const { return ch < members.size() && members[ch]; }

    // How many characters at the start of the text belong to the set.
    template <class Text> size_t prefixLength(const Text& text) const {
        size_t length = 0;
        while (length < text.size() && has(text[length])) ++length;
        return length;
    }

    // Whether the text is one or more characters of the set.
    template <class Text> bool spells(const Text& text) const {
        return !text.empty() && prefixLength(text) == text.size();
    }
};

inline constexpr CharSet digitChars = CharSet().with("0123456789");
inline constexpr CharSet hexChars = digitChars.with("ABCDEFabcdef");
inline constexpr CharSet letterChars = CharSet().with("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
inline constexpr CharSet alphanumChars = letterChars.with("0123456789");
inline constexpr CharSet tokenNoDotChars = alphanumChars.with("-!%*_+`'~");
inline constexpr CharSet tokenChars = tokenNoDotChars.with(".");
inline constexpr CharSet unreservedChars = alphanumChars.with("-_.!~*'()");
inline constexpr CharSet uriChars = unreservedChars.with(";/?:@&=+$,");  // unreserved and reserved
inline constexpr CharSet hostnameChars = alphanumChars.with("-._");
inline constexpr CharSet ipv6Chars = hexChars.with(":.");

constexpr bool isBlank(char ch) { return ch == ' ' || ch == '\t'; }

constexpr uint32_t toLower(uint32_t ch) { return pb::isUpper(ch) ? ch + ('a' - 'A') : ch; }

constexpr uint32_t toUpper(uint32_t ch) { return pb::isLower(ch) ? ch - ('a' - 'A') : ch; }

inline bool isToken(std::string_view text) { return tokenChars.spells(text); }

inline bool equalsWithoutCase(std::string_view a, std::string_view b) {
    auto isSame = [](char x, char y) { return x == y || toLower(uint8_t(x)) == toLower(uint8_t(y)); };
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), isSame);
}

inline std::string_view trimmed(std::string_view text) {
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
    return text;
}

// -1 unless the whole text is a decimal number of at most max.
template <class Text> int64_t parseNumber(const Text& text, int32_t max) {
    if (text.empty()) return -1;
    int64_t number = 0;
    for (auto ch : text) {
        if (!digitChars.has(ch)) return -1;
        number = 10 * number + (ch - '0');
        if (number > max) return -1;
    }
    return number;
}

std::string lowerCase(std::string_view text);
std::string_view textOfCstr(const char* text, int64_t length);  // a length of -1 reads up to the NUL
std::span<const uint32_t> textOfChars(const uint32_t* chars, int64_t length);
bool hasNoLineBreak(std::string_view text);

bool isVersionNumber(std::string_view text);  // "2.0"
bool isSipVersion(std::string_view text);     // "SIP/2.0"
bool isHost(std::string_view text);           // in ASCII
bool isIri(std::string_view text);

// These write 4 and 16 bytes, and return false for a text that is no address. IPv6 has no brackets here.
bool parseIpv4(std::string_view text, uint8_t* bytes);
bool parseIpv6(std::string_view text, uint8_t* bytes);
}  // namespace sipsn
