// What the enumerations of this module share, for the module's own files: each value has a name, for stores and traces,
// and a token, for SIP text. A vocabulary changes only at start-up and shutdown; in between, any thread may read it.
#pragma once
#include <span>
#include <string_view>
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_indexed.h"

struct PbVector;

namespace sipbn {
using Chars = std::span<const uint32_t>;

// Whether the text is the given word, which is in lower case, apart from the case of ASCII letters.
bool equalsIgnoringCase(Chars text, std::string_view word);

struct Word : pb::Name {
    std::string_view token;
};

enum class LetterCase { ignored, counts };

class Vocabulary {
    std::span<const Word> words;
    LetterCase letterCase;
    PbEnum* names = nullptr;
    PbVector* tokenStrings = nullptr;

public:
    // A table that is not in the order of its values does not compile, since each Vocabulary is constinit.
    constexpr Vocabulary(std::span<const Word> words, LetterCase letterCase) : words(words), letterCase(letterCase) {
        PB_CHECK( pb::isIndexedByValue( words ) );
    }

    void startup();
    void shutdown();

    // These give -1 for an unknown text. Null ends the process.
    int64_t fromName(PbString* pbs) const;
    int64_t fromToken(PbString* pbs) const;
    int64_t fromToken(Chars text) const;

    // The caller has tested the value. All threads count their references to a token's one string, so code that only
    // copies the token takes its characters.
    New<PbString> name(int64_t value) const;
    New<PbString> tokenString(int64_t value) const;

    std::string_view token(int64_t value) const { return words[size_t(value)].token; }
};

// Those that the codecs of IRIs use.
extern Vocabulary cpcs, methods, opaques, schemes, transports, users;
}  // namespace sipbn
