// Reads the text of a header from left to right, for this module only. The text is strict UTF-8 without CR and LF, and
// is lent. What is taken is empty when the text does not go on with such a part; the scanner then stays where it is.
#pragma once
#include "sipsn/text/sipsn_grammar.h"

namespace sipsn {
class Scanner {
    std::string_view text;

public:
    explicit Scanner(std::string_view text) : text(text) {}

    bool atEnd() const { return text.empty(); }

    bool isAt(char ch) const { return text.starts_with(ch); }

    std::string_view rest() const { return text; }

    // What was read since rest() gave this text.
    std::string_view since(std::string_view earlier) const { return earlier.substr(0, earlier.size() - text.size()); }

    bool accept(char ch) {
        if (!isAt(ch)) return false;
        text.remove_prefix(1);
        return true;
    }

    // Returns whether there were any.
    bool skipBlanks() {
        size_t before = text.size();
        while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
        return text.size() < before;
    }

    // Accepts the character with any blanks around it.
    bool acceptSeparator(char ch) {
        Scanner ahead = *this;
        ahead.skipBlanks();
        if (!ahead.accept(ch)) return false;
        ahead.skipBlanks();
        *this = ahead;
        return true;
    }

    std::string_view take(size_t length) {
        std::string_view part = text.substr(0, length);
        text.remove_prefix(part.size());
        return part;
    }

    std::string_view take(const CharSet& chars) { return take(chars.prefixLength(text)); }

    std::string_view takeHost() {
        if (!isAt('[')) return take(hostnameChars);
        size_t length = ipv6Chars.prefixLength(text.substr(1)) + 2;
        return take(isHost(text.substr(0, length)) ? length : 0);
    }

    // A quoted string, with its quotes.
    std::string_view takeQuoted() { return take(isAt('"') ? quotedLength() : 0); }

private:
    size_t quotedLength() const {
        for (size_t i = 1; i < text.size(); ++i) {
            auto ch = uint8_t(text[i]);
            if (ch == '"') return i + 1;
            if (ch == '\\') {
                ++i;
                if (i == text.size() || uint8_t(text[i]) >= 0x80) return 0;
            } else if ((ch < ' ' && ch != '\t') || ch == 0x7F) {
                return 0;
            }
        }
        return 0;
    }
};
}  // namespace sipsn
