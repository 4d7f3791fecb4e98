// The character classes of RFC 3261, and how much of a text belongs to one of its smallest parts. Any thread may call.
#pragma once
#include <cstdint>

extern "C" {
// All of these are false beyond ASCII.
int sipsn___CharIsDigit(uint32_t ch);
int sipsn___CharIsHexdig(uint32_t ch);
int sipsn___CharIsUnreserved(uint32_t ch);      // letters, digits and -_.!~*'()
int sipsn___CharIsUserUnreserved(uint32_t ch);  // &=+$,;?/
int sipsn___CharIsHnvUnreserved(uint32_t ch);   // []/?:+$
int sipsn___CharIsParamChar(uint32_t ch);       // unreserved, []/:&+$ and %

// The number of characters that such a part takes at the start of the text; 0 when the text begins with none. The text
// may be a stranger's, and may be null when it is empty. A negative length ends the process.
int64_t sipsn___SkipChars(const uint32_t* chars, int64_t length, const char* token);  // this very ASCII text
int64_t sipsn___SkipCharsAsciiCaseFold(const uint32_t* chars, int64_t length, const char* token);
int64_t sipsn___SkipHost(const uint32_t* chars, int64_t length);      // a host name, or what looks like "[" IPv6 "]"
int64_t sipsn___SkipHostname(const uint32_t* chars, int64_t length);  // digits, -._ and letters of any language
int64_t sipsn___SkipToken(const uint32_t* chars, int64_t length);
int64_t sipsn___SkipTransport(const uint32_t* chars, int64_t length);  // a token
int64_t sipsn___SkipMethod(const uint32_t* chars, int64_t length);     // a token
int64_t sipsn___SkipPvalue(const uint32_t* chars, int64_t length);     // parameter characters; % needs its two digits
int64_t sipsn___SkipTtl(const uint32_t* chars, int64_t length);        // up to three digits
}
