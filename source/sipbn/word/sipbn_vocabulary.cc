#include "sipbn/word/sipbn_vocabulary.h"
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_vector.h"

namespace sipbn {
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
    for (size_t value = 0; value < words.size(); ++value) {
        pbEnumSetEnumerantCstr(pb::refOf(names), words[value].name, -1, int64_t(value));
        pbVectorAppendString(pb::refOf(tokenStrings), Ref(pb::string(words[value].token)));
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
    for (size_t value = 0; value < words.size(); ++value) {
        std::string_view token = words[value].token;
        bool isMatch = letterCase == LetterCase::counts ? equalsExactly(text, token) : equalsIgnoringCase(text, token);
        if (isMatch) return int64_t(value);
    }
    return -1;
}

New<PbString> Vocabulary::name(int64_t value) const { return pbEnumGenerate(names, value); }

New<PbString> Vocabulary::tokenString(int64_t value) const { return pb::stringAt(tokenStrings, value); }
}  // namespace sipbn
