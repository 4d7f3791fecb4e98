/*
 * Converts between plain text and the written forms in headers: quoted strings, IRIs in ASCII and
 * phrases with percent escapes. Each function works on its arguments alone, and those that append
 * leave what is already in the output. The two phrase functions are a pair: what one escapes, the
 * other reads back, except that escaped line breaks stay escaped.
 */
#include "sipsn/text/sipsn_escapes.h"
#include "iri/iri_chars.h"
#include "pb/sys/pb_utf8_strict.h"
#include "sipsn/text/sipsn_grammar.h"
#include "sipsn/text/sipsn_host.h"

static bool isAscii(char ch) { return uint8_t(ch) < 0x80; }

std::string sipsn::quoted(std::string_view text) {
    std::string result = "\"";
    for (char ch : text) {
        // The cast keeps bytes of UTF-8 letters, which may be negative as char, from counting as
        // control characters. Scanner::takeQuoted refuses bare control characters other than tab,
        // hence the backslash.
        bool isControl = uint8_t(ch) < ' ' || ch == 0x7F;
        if (isControl || ch == '"' || ch == '\\') result += '\\';
        result += ch;
    }
    result += '"';
    return result;
}

// An empty text is no token and so becomes a pair of quotes.
std::string sipsn::tokenOrQuoted(std::string_view text) { return isToken(text) ? std::string(text) : quoted(text); }

std::string sipsn::unquoted(std::string_view written) {
    if (!written.starts_with('"')) return std::string(written);
    std::string result;
    // Stops before the closing quote, which also keeps written[i] in range after the step over a
    // backslash.
    for (size_t i = 1; i + 1 < written.size(); ++i) {
        if (written[i] == '\\') ++i;
        result += written[i];
    }
    return result;
}

void sipsn::appendUtf8OrLatin1(std::string& out, std::string_view text) {
    while (!text.empty()) {
        size_t length = pb::strictUtf8CharLength(text);
        if (length > 0) {
            out += text.substr(0, length);
            text.remove_prefix(length);
        } else {
            // The letter's code is the byte itself, split into two UTF-8 bytes: 0xE9 becomes 0xC3
            // 0xA9. Only one byte is consumed, so a valid character right after it is still
            // recognized.
            auto letter = uint8_t(text[0]);
            out += char(0xC0 | letter >> 6);
            out += char(0x80 | (letter & 0x3F));
            text.remove_prefix(1);
        }
    }
}

static void appendEscape(std::string& out, char byte) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    out += '%';
    out += digits[uint8_t(byte) / 16];
    out += digits[uint8_t(byte) % 16];
}

static void appendInAscii(std::string& out, std::string_view text) {
    for (char ch : text) {
        if (isAscii(ch)) out += ch;
        else appendEscape(out, ch);
    }
}

// The one part of the IRI that can't have escapes. Empty for another scheme than sip and sips.
static std::string_view sipHostIn(std::string_view iri) {
    size_t colon = iri.find(':');
    std::string_view scheme = iri.substr(0, colon);
    if (!sipsn::equalsWithoutCase(scheme, "sip") && !sipsn::equalsWithoutCase(scheme, "sips")) return {};
    size_t at = iri.find('@');
    // Without a user part the host begins after the scheme's colon. The result must remain a view
    // into the IRI, since appendEscapedIri cuts the IRI at its ends.
    std::string_view host = iri.substr((at == iri.npos ? colon : at) + 1);
    return host.substr(0, host.find_first_of(":;?"));
}

void sipsn::appendEscapedIri(std::string& out, std::string_view iri) {
    if (std::ranges::all_of(iri, isAscii)) {
        out += iri;
        return;
    }
    std::string_view host = sipHostIn(iri);
    Ref<PbString> domain = pb::string(host);
    if (!sipsnHostOk(domain)) return appendInAscii(out, iri);
    appendInAscii(out, {iri.begin(), host.begin()});
    out += pb::text(Ref(sipsn___HostEncode(domain)));
    appendInAscii(out, {host.end(), iri.end()});
}

std::string sipsn::escapedPhrase(std::string_view phrase) {
    std::string result;
    for (char ch : phrase) {
        // The % is not in uriChars and gets escaped itself: "100%" becomes "100%25", which
        // unescapedPhrase can't mistake for an escape.
        if (uriChars.has(ch) || isBlank(ch) || !isAscii(ch)) result += ch;
        else appendEscape(result, ch);
    }
    return result;
}

// The bytes of the escapes that the text begins with, as many as one character can have.
static std::string leadingEscapedBytes(std::string_view text) {
    std::string bytes;
    while (bytes.size() < 4 && text.size() >= 3 && text[0] == '%' && sipsn::hexChars.spells(text.substr(1, 2))) {
        bytes += char(16 * iri::hexValue(uint8_t(text[1])) + iri::hexValue(uint8_t(text[2])));
        text.remove_prefix(3);
    }
    return bytes;
}

std::string sipsn::unescapedPhrase(std::string_view written) {
    std::string result;
    while (!written.empty()) {
        std::string character = leadingEscapedBytes(written);
        // Keeps the first whole character only. "%C3%A9%41" yields three bytes, of which two
        // remain; six written characters are removed, and the next round reads the "A".
        character.resize(pb::strictUtf8CharLength(character));
        // "%0A" stays as it is written, because a decoded line break would break the rule that
        // texts have no CR or LF.
        if (!character.empty() && hasNoLineBreak(character)) {
            result += character;
            written.remove_prefix(3 * character.size());
        } else {
            result += written.front();
            written.remove_prefix(1);
        }
    }
    return result;
}
