/*
 * Parses the standard text form by recursive descent. readStoreText first makes sure of valid
 * UTF-8, on which the byte tests rely when they look at the following bytes without a bounds
 * check. The Reader then moves one cursor forward through nested calls for stores, members and
 * values. An error in any of them is thrown as a Failure and caught in readResult, which turns it
 * into a result with a location.
 */
#include <algorithm>
#include "pb/base/store/pb_store_members.h"
#include "pb/charset/pb_charset.h"
#include "pb/file/pb_store_decode_error.h"
#include "pb/file/pb_store_text.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/unicode/pb_unicode_properties.h"

namespace pb {
namespace {
// The outermost store uses up one level: it is read with 100, a store inside it with 99, and one
// that would get 0 fails.
constexpr int maxDepth = 100;

// The length in bytes of the character at p if it ends a line, otherwise 0. The first test settles most characters.
inline size_t newlineAt(const char* p) {
    auto byte = uint8_t(*p);
    if (byte > '\r' && byte < 0xC2) return 0;
    // LF, VT, FF and CR, 0x0A to 0x0D, are each a line end of one byte. CR LF therefore passes as
    // two, the second ending an empty line.
    if (byte < 0x80) return byte >= '\n';
    if (byte == 0xC2) return uint8_t(p[1]) == 0x85 ? 2 : 0;
    return isLineSeparator(p) ? 3 : 0;
}

// The same for white space, which includes line ends.
inline size_t spaceAt(const char* p) {
    auto byte = uint8_t(*p);
    if (byte > ' ' && byte < 0xC2) return 0;
    if (byte < 0x80) return byte == ' ' || (byte >= '\t' && byte <= '\r');
    // The last white space character, U+3000, begins with 0xE3, so higher bytes need no lookup.
    return byte <= 0xE3 && pbUnicodeIsWhiteSpace(utf8Char(p)) ? utf8Length(*p) : 0;
}

struct Failure {
    int64_t code;
    const char* at;
};

// Reads in one pass, and throws a Failure at the first error. The text must be valid UTF-8 in the shortest form. The
// parameter depth says how many levels of nesting are still allowed.
class Reader {
    const char* at;
    const char* const end;
    PlaceFinder places;
    std::string unescaped;

public:
    Reader(std::string_view text, PbLocation* base)
        : at(text.data()), end(at + text.size()), places(text, base, PB_NLF_FLAGS_ALL) {}

    New<PbStoreDecodeResult> readResult() {
        try {
            return pbStoreDecodeResultCreateSuccess(Ref(readDocument()), nullptr);
        } catch (const Failure& failure) {
            Ref<PbLocation> location = places.placeOf(failure.at).get();
            return pbStoreDecodeResultCreateError(Ref(pbStoreDecodeErrorCreate(failure.code, location)));
        }
    }

private:
    // A # counts only where a token could start. In a 1#x the value is the word 1#x, because
    // readWord stops at white space alone.
    bool isLineEnd() const { return at == end || *at == '#' || newlineAt(at); }

    void skipBlanks() {
        while (at < end) {
            size_t length = spaceAt(at);
            if (!length || newlineAt(at)) break;
            at += length;
        }
    }

    // Going byte by byte is enough, because the later bytes of a character are 0x80 to 0xBF and
    // newlineAt gives 0 for them.
    void skipRestOfLine() {
        while (at < end && !newlineAt(at)) ++at;
        if (at < end) at += newlineAt(at);
    }

    void skipEmptyLines() {
        for (skipBlanks(); at < end && isLineEnd(); skipBlanks()) skipRestOfLine();
    }

    New<PbStore> readDocument() {
        skipEmptyLines();
        if (at == end) return pbStoreCreate();
        // Members without braces run to the end of the text, so only the bracketed forms can leave
        // something behind and need the test for TRAILING.
        if (*at != '{' && *at != '[') return readMembers(places.placeOf(at), maxDepth, false);
        Ref<PbStore> store = readNested(maxDepth);
        skipEmptyLines();
        if (at < end) failAtToken(PB_STORE_DECODE_ERROR_CODE_TRAILING);
        return store;
    }

    New<PbStore> readNested(int depth) {
        Place place = places.placeOf(at);
        return *at++ == '{' ? readMembers(place, depth, true) : readItems(place, depth);
    }

    static New<PbStore> createStore(const Place& place, int64_t hints) {
        Ref<PbStore> store = pbStoreCreateWithHints(hints);
        store->place = place;
        return store;
    }

    New<PbStore> readMembers(const Place& place, int depth, bool isNested) {
        if (!depth) throw Failure{PB_STORE_DECODE_ERROR_CODE_DEPTH, at};
        Ref<PbStore> store = createStore(place, 0);
        for (skipEmptyLines(); at < end && !(isNested && *at == '}'); skipEmptyLines()) {
            readMember(*store, depth);
            skipBlanks();
            // A second member needs a new line: { a 1 b 2 } fails at b. The closing brace may
            // follow on the same line.
            if (!isLineEnd() && !(isNested && *at == '}')) failAtToken(PB_STORE_DECODE_ERROR_CODE_UNEXPECTED);
        }
        if (isNested) {
            if (at == end) throw Failure{PB_STORE_DECODE_ERROR_CODE_END, end};
            ++at;  // the closing brace
        }
        store->members.trim();
        return store;
    }

    void readMember(PbStore& store, int depth) {
        if (std::string_view("{}[]\"").find(*at) != std::string_view::npos)
            failAtToken(PB_STORE_DECODE_ERROR_CODE_UNEXPECTED);
        const char* word = at;
        std::string_view address = readWord();
        if (!isAddress(address)) throw Failure{PB_STORE_DECODE_ERROR_CODE_ADDRESS, word};
        // add gives null for an address that the store already has. The error points at word,
        // since readWord has moved the cursor past it.
        StoreMember* member = store.members.add(address);
        if (!member) throw Failure{PB_STORE_DECODE_ERROR_CODE_DUPLICATE, word};
        skipBlanks();
        if (at < end && isLineEnd()) {
            // The error points past the line end: if the line a is followed by the line b 1, at b.
            // Input that stops right after the address goes on to readValue, which reports END.
            skipRestOfLine();
            throw Failure{PB_STORE_DECODE_ERROR_CODE_NLF, at};
        }
        readValue(*member, depth);
    }

    New<PbStore> readItems(const Place& place, int depth) {
        if (!depth) throw Failure{PB_STORE_DECODE_ERROR_CODE_DEPTH, at};
        Ref<PbStore> store = createStore(place, PB_STORE_HINT_ARRAY | PB_STORE_HINT_ARRAY_MANAGED);
        // The end of the text does not stop the loop but enters readValue, which throws END; that
        // is how an unclosed list is reported. Items may share a line, as in [ 1 2 ].
        for (skipEmptyLines(); at == end || *at != ']'; skipEmptyLines()) readValue(store->members.append(), depth);
        ++at;
        store->members.trim();
        return store;
    }

    void readValue(StoreMember& member, int depth) {
        if (at == end) throw Failure{PB_STORE_DECODE_ERROR_CODE_END, end};
        if (*at == '}' || *at == ']') throw Failure{PB_STORE_DECODE_ERROR_CODE_UNEXPECTED, at + 1};
        if (*at == '{' || *at == '[') {
            member.nested = readNested(depth - 1);
            return;
        }
        Place place = places.placeOf(at);
        // Text in quotation marks gets no hint, so a quoted 12 stays a text while a bare 12 is
        // stored as an integer.
        member.value = *at == '"' ? StoreValue{0, Text(readString()), {}} : wordValue(readWord());
        member.value.place = std::move(place);
    }

    std::string_view readWord() {
        const char* word = at;
        while (at < end && !spaceAt(at)) ++at;
        return {word, at};
    }

    // A value without quotation marks: a number, true, false, null, or else a text.
    static StoreValue wordValue(std::string_view word) {
        int64_t i;
        double r;
        if (isCanonicalInt(word)) return {PB___STORE_VALUE_HINT_INT, Text(word), {}};
        if (isCanonicalReal(word)) return {PB___STORE_VALUE_HINT_REAL, Text(word), {}};
        if (word == "true" || word == "false") return boolValue(word == "true");
        if (word == "null") return nullValue();
        // Setting bit 0x20 folds the case: A is 0x41 and becomes 0x61. A word that starts with a
        // letter is not tried as a number below. The word is not empty, because readValue is at a
        // token when it calls readWord.
        bool isLetter = (word[0] | 0x20) >= 'a' && (word[0] | 0x20) <= 'z';
        if (!isLetter && readInt(word, &i, 10)) return intValue(i);
        if (!isLetter && readReal(word, &r, 10)) return realValue(r);
        return {0, Text(word), {}};
    }

    // What stands between the quotation marks. It is lent until the next string is read.
    std::string_view readString() {
        // run is the start of the stretch not yet copied to unescaped. Each escape first copies
        // that stretch without the backslash, and a new one begins after it.
        const char* run = ++at;
        unescaped.clear();
        while (at < end && *at != '"') {
            if (isControl(at)) throw Failure{PB_STORE_DECODE_ERROR_CODE_TOKEN, at};
            if (*at++ != '\\') continue;
            unescaped.append(run, at - 1);
            readEscape();
            run = at;
        }
        if (at == end) throw Failure{PB_STORE_DECODE_ERROR_CODE_TOKEN, end};
        std::string_view last(run, at++);
        // unescaped is empty only if there was no escape, since each adds at least one byte. The
        // result is then a view of the input itself, with nothing copied.
        return unescaped.empty() ? last : unescaped.append(last);
    }

    // After a backslash comes a quotation mark, another backslash, or a code point in six hexadecimal digits.
    void readEscape() {
        const char* escape = at;
        if (at < end && (*at == '"' || *at == '\\')) {
            unescaped += *at++;
            return;
        }
        uint32_t ch = 0;
        for (int digits = 0; digits < 6; ++digits) {
            bool isPossible = at < end && (digits || *at == '0' || *at == '1');
            int64_t digit = isPossible ? pbUnicodeBaseNDigitValue(utf8Char(at), 16) : -1;
            if (digit < 0) throw Failure{PB_STORE_DECODE_ERROR_CODE_ESCAPE, escape};
            ch = ch * 16 + uint32_t(digit);
            at += utf8Length(*at);
        }
        // Even with a first digit of 0 or 1, six digits can reach 0x1FFFFF, beyond the last code
        // point 0x10FFFF.
        if (!PB_CHAR_OK(ch)) throw Failure{PB_STORE_DECODE_ERROR_CODE_ESCAPE, escape};
        appendUtf8(unescaped, ch);
    }

    // Fails at a token that may not stand here. If that is a malformed string, its own error is reported instead.
    [[noreturn]] void failAtToken(int64_t code) {
        const char* token = at;
        if (*at == '"') readString();
        throw Failure{code, token};
    }
};
}  // namespace

New<PbStoreDecodeResult> readStoreText(PbBuffer* buf, PbLocation* baseLocation) {
    // Declared outside the Reader because text may point into it, so it has to live until the
    // result is made.
    std::string converted;
    auto text = utf8Of(buf, PB_CHARSET_UTF_8, PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER, converted);
    if (text) return Reader(*text, baseLocation).readResult();
    return pbStoreDecodeResultCreateError(Ref(pbStoreDecodeErrorCreate(PB_STORE_DECODE_ERROR_CODE_CHARSET, nullptr)));
}
}  // namespace pb
