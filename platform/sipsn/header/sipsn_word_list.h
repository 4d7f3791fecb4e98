// The words of a header such as Require, for this module only. Every such header is a record with one of these in its
// field "words".
#pragma once
#include "sipsn/message/sipsn_message_record.h"

namespace sipsn {
struct WordKind {
    bool (*isWord)(std::string_view text);
    char separator;
    size_t maxCount = SIZE_MAX;  // in a received header, which counts as malformed with more
};

extern const WordKind optionTags;
extern const WordKind privValues;
extern const WordKind rvalues;

class WordList {
    const WordKind* kind;
    std::vector<std::string> texts;

public:
    explicit WordList(const WordKind& kind) : kind(&kind) {}

    // False when no line has the name, a word is malformed, or there are too many.
    bool decode(const HeaderLines& lines, std::string_view name);

    // Takes every token, whatever stands between them. False when no line has the name.
    bool decodeAllTokens(const HeaderLines& lines, std::string_view name);

    void encodeTo(Ref<SipsnMessage>* message, std::string_view name) const;  // a line for each word; needs commas
    void encodeInOneLineTo(Ref<SipsnMessage>* message, std::string_view name) const;

    int64_t length() const { return std::ssize(texts); }

    New<PbString> at(int64_t index) const;
    bool has(PbString* word) const;  // without case; it takes any text
    void append(PbString* word);
    void appendIfNew(PbString* word);

    std::strong_ordering operator<=>(const WordList& other) const { return texts <=> other.texts; }

    bool operator==(const WordList& other) const { return texts == other.texts; }
};

template <class Header> const WordList& wordsOf(Header* header) {
    PB_CHECK( header );
    return header->words;
}

template <class Header> New<Header> tryDecodeWords(SipsnMessage* message, std::string_view name) {
    Ref<Header> header = pb::make<Header>();
    if (!header->words.decode(linesOf(message), name)) return nullptr;
    return header;
}
}  // namespace sipsn
