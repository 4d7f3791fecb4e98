/*
 * Reads, holds and writes headers that are lists of words, by the rules of a WordKind. Decoding is
 * either strict, by word test, separator and count, or takes any tokens it finds. Both ways add to
 * the same list, which is written as several lines or as one. The greatest count binds strict
 * decoding only, not appending.
 */
#include "sipsn/header/sipsn_word_list.h"
#include "sipsn/text/sipsn_scanner.h"

namespace sipsn {
static bool isRvalue(std::string_view text) {
    Scanner scanner(text);
    // There must be exactly one dot: "wps.0" passes, but "a.b.c" fails because "b.c" is left.
    return !scanner.take(tokenNoDotChars).empty() && scanner.accept('.') && tokenNoDotChars.spells(scanner.rest());
}

// Some forty tags are registered. They are looked up one by one, so thousands would hold up the thread that answers
// everybody.
const WordKind optionTags = {isToken, ',', 64};
const WordKind privValues = {isToken, ';'};
const WordKind rvalues = {isRvalue, ','};

bool WordList::decode(const HeaderLines& lines, std::string_view name) {
    size_t first = lines.find(name);
    for (size_t i = first; i != lines.none; i = lines.findNext(i)) {
        Scanner scanner(trimmed(lines.valueAt(i)));
        // A blank line gives no word, yet the header counts as present.
        if (scanner.atEnd()) continue;
        do {
            std::string_view word = scanner.take(tokenChars);
            // The count runs over all lines: the 64th option tag is taken, the 65th fails. Words
            // taken before a failure stay in the list, so the caller must drop it.
            if (!kind->isWord(word) || texts.size() == kind->maxCount) return false;
            texts.emplace_back(word);
        } while (scanner.acceptSeparator(kind->separator));
        if (!scanner.atEnd()) return false;
    }
    return first != lines.none;
}

bool WordList::decodeAllTokens(const HeaderLines& lines, std::string_view name) {
    size_t first = lines.find(name);
    for (size_t i = first; i != lines.none; i = lines.findNext(i)) {
        // Each step skips the one character that ended the token. In "a, b" the blank follows an
        // empty token, which is left out.
        for (Scanner scanner(lines.valueAt(i)); !scanner.atEnd(); scanner.take(1)) {
            std::string_view word = scanner.take(tokenChars);
            if (!word.empty()) texts.emplace_back(word);
        }
    }
    return first != lines.none;
}

void WordList::encodeTo(Ref<SipsnMessage>* message, std::string_view name) const {
    editLines(message).set(name, texts);
}

void WordList::encodeInOneLineTo(Ref<SipsnMessage>* message, std::string_view name) const {
    // Setting an empty text would leave a line without a value.
    if (texts.empty()) {
        editLines(message).remove(name);
        return;
    }
    std::string line;
    for (const std::string& word : texts) {
        if (!line.empty()) line += kind->separator;
        line += word;
    }
    editLines(message).set(name, line);
}

New<PbString> WordList::at(int64_t index) const {
    PB_CHECK( index >= 0 && index < length() );
    return pb::string(texts[size_t(index)]);
}

bool WordList::has(PbString* word) const {
    auto isWord = [sought = pb::text(word)](std::string_view text) { return equalsWithoutCase(text, sought); };
    return std::ranges::any_of(texts, isWord);
}

void WordList::append(PbString* word) {
    std::string text = pb::text(word);
    PB_CHECK( kind->isWord( text ) );
    texts.push_back(text);
}

void WordList::appendIfNew(PbString* word) {
    if (!has(word)) append(word);
}
}  // namespace sipsn
