// Quoted strings and percent escapes, for this module only. All texts are UTF-8 without CR and LF.
#pragma once
#include <string>
#include <string_view>

namespace sipsn {
std::string quoted(std::string_view text);  // quotes, backslashes and control characters get a backslash
std::string tokenOrQuoted(std::string_view text);
std::string unquoted(std::string_view written);  // a text that is not in quotes stays as it is

// Appends the IRI in ASCII: the domain of a sip or sips IRI in its ASCII form, other letters beyond ASCII as %HH.
void appendEscapedIri(std::string& out, std::string_view iri);

// Appends a stranger's text, which need not be UTF-8. A byte that belongs to no character is read as a letter of
// Latin-1, because gateways pass on the names of ISDN as they are. An overlong CR or LF gives two such letters.
void appendUtf8OrLatin1(std::string& out, std::string_view text);

std::string escapedPhrase(std::string_view phrase);
std::string unescapedPhrase(std::string_view written);
}  // namespace sipsn
