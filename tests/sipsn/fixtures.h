// SIP messages as tests write and compare them.
#pragma once
#include <string>
#include "sipsn/sipsn.h"
#include "support/values.h"

// The text with CRLF in place of each LF.
inline std::string withCrlf(std::string_view text) {
    std::string result;
    for (char ch : text) {
        if (ch == '\n') result += '\r';
        result += ch;
    }
    return result;
}

// Decodes a message whose lines end with LF here. Null when it is malformed.
inline Ref<SipsnMessage> sipMessage(std::string_view text) {
    return sipsnMessageTryDecode(Ref(pb::buffer(withCrlf(text))));
}

// A request with these header lines, the last of which has no line end.
inline Ref<SipsnMessage> requestWith(const std::string& lines) {
    return sipMessage("OPTIONS sip:a.test SIP/2.0\n" + lines + (lines.empty() ? "\n" : "\n\n"));
}

inline std::string encoded(SipsnMessage* message) { return std::string(pb::bytes(Ref(sipsnMessageEncode(message)))); }

// The lines of a header with "|" between them, or "(null)".
inline std::string linesOf(SipsnMessage* message, const char* name) {
    Ref<SipsnMessageHeader> header = sipsnMessageHeaderCstr(message, name, -1);
    if (!header) return "(null)";
    std::string result;
    for (int64_t i = 0; i < sipsnMessageHeaderLinesLength(header); ++i) {
        if (i > 0) result += '|';
        result += printed(sipsnMessageHeaderLineAt(header, i));
    }
    return result;
}
