/*
 * Looks words up for the enumerations built on it, by constant name, token or value. Startup
 * builds an enum of names and a vector of token strings from the word table, and shutdown drops
 * both; tokens are read from the table itself.
 */
#include "sipbn/word/sipbn_vocabulary.h"
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

namespace sipbn {
// Only the text is lowered, so the word must be in lower case already: "TcP" matches "tcp", but
// nothing matches "TCP".
bool equalsIgnoringCase(Chars text, std::string_view word) {
    auto isSame = [](uint32_t ch, uint32_t lower) { return (pb::isUpper(ch) ? ch - 'A' + 'a' : ch) == lower; };
    return std::ranges::equal(text, word, isSame);
}

static bool equalsExactly(Chars text, std::string_view word) {
    return std::ranges::equal(text, word, std::equal_to<uint32_t>());
}

void Vocabulary::startup() {
    names = pbEnumCreate().obj;
    tokenStrings = pbVectorCreate().obj;
    for (const Word& word : words) {
        pbEnumSetEnumerantCstr(pb::refOf(names), word.name, -1, word.value);
        // Strings are appended in table order and fetched by value, so row i must have the value
        // i.
        pbVectorAppendString(pb::refOf(tokenStrings), Ref(pb::string(word.token)));
    }
}

void Vocabulary::shutdown() {
    pb::drop(names);
    pb::drop(tokenStrings);
}

int64_t Vocabulary::fromName(PbString* pbs) const {
    PB_CHECK( pbs );
    return pbEnumParse(names, pbs);
}

int64_t Vocabulary::fromToken(PbString* pbs) const {
    PB_CHECK( pbs );
    return fromToken(pb::chars(pbs));
}

int64_t Vocabulary::fromToken(Chars text) const {
    for (const Word& word : words) {
        bool counts = letterCase == LetterCase::counts;
        if (counts ? equalsExactly(text, word.token) : equalsIgnoringCase(text, word.token)) return word.value;
    }
    return -1;
}

New<PbString> Vocabulary::name(int64_t value) const { return pbEnumGenerate(names, value); }

New<PbString> Vocabulary::tokenString(int64_t value) const { return pb::stringAt(tokenStrings, value); }
}  // namespace sipbn
