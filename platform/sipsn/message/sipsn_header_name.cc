/*
 * Writes out the one-letter forms of SIP header names and gives names a uniform case.
 */
#include "sipsn/message/sipsn_header_name.h"
#include "sipsn/text/sipsn_grammar.h"

std::string_view sipsn::nameOfShortForm(std::string_view letter) {
    // Reads the first byte unchecked, so the text must not be empty. fullName comes here with one
    // character only.
    switch (toLower(uint8_t(letter[0]))) {
        case 'a': return "Accept-Contact";
        case 'b': return "Referred-By";
        case 'c': return "Content-Type";
        case 'd': return "Request-Disposition";
        case 'e': return "Content-Encoding";
        case 'f': return "From";
        case 'i': return "Call-ID";
        case 'j': return "Reject-Contact";
        case 'k': return "Supported";
        case 'l': return "Content-Length";
        case 'm': return "Contact";
        case 'o': return "Event";
        case 'r': return "Refer-To";
        case 's': return "Subject";
        case 't': return "To";
        case 'u': return "Allow-Events";
        case 'v': return "Via";
        case 'x': return "Session-Expires";
        case 'y': return "Identity";
        // This is the caller's own text, so the result must not outlive it.
        default: return letter;
    }
}

// Both "i" and "call-id" become "Call-Id": the short form is written out first, then each word
// gets one capital.
std::string sipsn::normalName(std::string_view name) {
    std::string result(fullName(name));
    bool beginsWord = true;
    for (char& ch : result) {
        ch = char(beginsWord ? toUpper(uint8_t(ch)) : toLower(uint8_t(ch)));
        beginsWord = ch == '-';
    }
    return result;
}
