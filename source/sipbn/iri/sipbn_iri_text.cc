/*
 * Turns pieces of an IRI that a Cursor has taken into strings, and appends values to the text of
 * an IRI being written.
 */
#include "sipbn/iri/sipbn_iri_text.h"
#include <algorithm>
#include "iri/iri_pct.h"
#include "sipsn/sipsn.h"

namespace sipbn {
New<PbString> unescape(Chars text) {
    // Text without "%" is copied as it stands; only the decoder can reject a text as malformed.
    bool hasEscapes = std::ranges::find(text, uint32_t('%')) != text.end();
    return hasEscapes ? iriPctDecode(Ref(stringOf(text))) : stringOf(text);
}

New<PbString> unescapeNonEmpty(Chars text) {
    Ref<PbString> plain = unescape(text);
    if (!plain || pbStringLength(plain) == 0) return nullptr;
    return plain;
}

bool readOtherParameter(Cursor& cursor, Ref<PbString>& list) {
    Cursor start = cursor;
    if (cursor.takeWhile(sipsn___CharIsParamChar).empty()) return false;
    // The value is optional but may not be empty: "a" and "a=1" are accepted, "a=" is not.
    if (cursor.accept('=') && cursor.takeWhile(sipsn___CharIsParamChar).empty()) return false;

    Chars parameter = cursor.takenSince(start);
    if (list) {
        // The separator goes in only between entries: "a=1" followed by "b" becomes "a=1;b".
        pbStringAppendChar(&list, ';');
        pbStringAppendChars(&list, parameter.data(), std::ssize(parameter));
    } else {
        list = stringOf(parameter);
    }
    return true;
}

void append(Ref<PbString>* text, std::string_view ascii) { pbStringAppendCstr(text, ascii.data(), std::ssize(ascii)); }

void appendParameter(Ref<PbString>* text, std::string_view prefix, PbString* value) {
    if (!value) return;
    append(text, prefix);
    pbStringAppend(text, value);
}

void appendParameter(Ref<PbString>* text, std::string_view prefix, const Vocabulary& vocabulary, int64_t value) {
    if (value == -1) return;
    append(text, prefix);
    append(text, vocabulary.token(value));
}
}  // namespace sipbn
