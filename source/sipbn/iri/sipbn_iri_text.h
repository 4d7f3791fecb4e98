// What the codecs of SIP IRIs and tel IRIs share, for the module's own files.
#pragma once
#include "iri/iri_chars.h"
#include "pb/base/text/pb_string.h"
#include "sipbn/word/sipbn_vocabulary.h"

namespace sipbn {
// Reads a text from left to right, where it lies. A function that finds nothing leaves the cursor where it is. To try
// something longer, read on a copy and assign that back.
class Cursor {
    Chars rest;

public:
    explicit Cursor(Chars text) : rest(text) {}

    bool isAtEnd() const { return rest.empty(); }

    bool isAt(char ch) const { return !rest.empty() && rest[0] == uint32_t(ch); }

    bool accept(char ch) {
        if (!isAt(ch)) return false;
        take(1);
        return true;
    }

    // The word is given in lower case and found in any case.
    bool acceptWord(std::string_view word) {
        if (rest.size() < word.size() || !equalsIgnoringCase(rest.first(word.size()), word)) return false;
        take(word.size());
        return true;
    }

    // Takes what one of the sipsn___Skip functions measures.
    Chars takeScanned(int64_t (*skip)(const uint32_t* chars, int64_t length)) {
        return take(size_t(skip(rest.data(), std::ssize(rest))));
    }

    Chars takeWhile(auto isWanted) {
        size_t count = 0;
        while (count < rest.size() && isWanted(rest[count])) ++count;
        return take(count);
    }

    // The same, and "%" where two hexadecimal digits follow.
    Chars takeEscapedWhile(auto isWanted) {
        Cursor start = *this;
        takeWhile(isWanted);
        while (iri::escapedByte(rest) >= 0) {
            take(3);
            takeWhile(isWanted);
        }
        return takenSince(start);
    }

    Chars takenSince(Cursor earlier) const { return earlier.rest.first(earlier.rest.size() - rest.size()); }

private:
    Chars take(size_t count) {
        Chars taken = rest.first(count);
        rest = rest.subspan(count);
        return taken;
    }
};

inline New<PbString> stringOf(Chars text) { return pbStringCreateFromCharsCopy(text.data(), std::ssize(text)); }

// The text that the escapes stand for. Null when one is malformed or their bytes are not UTF-8.
New<PbString> unescape(Chars text);

// The same, and null for an empty text, too.
New<PbString> unescapeNonEmpty(Chars text);

// Reads "name" or "name=value" and adds it, as it is written, to a list that is null or divided by ";". False when
// there is no name, or no value behind "=".
bool readOtherParameter(Cursor& cursor, Ref<PbString>& list);

// These append to the text of an IRI; the last two append nothing for an absent value (null or -1).
//     appendParameter(&text, ";user=", users, SIPBN_USER_PHONE);
void append(Ref<PbString>* text, std::string_view ascii);
void appendParameter(Ref<PbString>* text, std::string_view prefix, PbString* value);
void appendParameter(Ref<PbString>* text, std::string_view prefix, const Vocabulary& vocabulary, int64_t value);
}  // namespace sipbn
