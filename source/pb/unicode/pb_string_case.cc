// Comparison with other texts, with and without regard to case, case mapping and normalisation.
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/base/text/pb_string_argument.h"
#include "pb/unicode/pb_unicode_lookup.h"
#include "pb/unicode/pb_unicode_normal_form.h"

using pb::TextArgument;
using Chars = std::span<const uint32_t>;

// Null is accepted only with length 0. The code points themselves are not checked, as a plain
// comparison needs no table lookup.
static Chars array(const uint32_t* chs, int64_t chsLen) {
    PB_CHECK( chsLen >= 0 );
    PB_CHECK( chs || chsLen == 0 );
    return {chs, size_t(chsLen)};
}

int pbStringEqualsChars(PbString* pbs, const uint32_t* chs, int64_t chsLen) {
    return std::ranges::equal(pb::chars(pbs), array(chs, chsLen));
}

int pbStringEqualsChar(PbString* pbs, uint32_t ch) { return pbStringEqualsChars(pbs, &ch, 1); }

int pbStringEqualsCstr(PbString* pbs, const char* text, int64_t length) {
    return std::ranges::equal(pb::chars(pbs), Chars(TextArgument(text, length)));
}

int pbStringEqualsWcstr(PbString* pbs, const wchar_t* text, int64_t length) {
    return std::ranges::equal(pb::chars(pbs), Chars(TextArgument(text, length)));
}

// ch is unsigned, so a value below 'A' wraps round and one comparison tests both ends: '@' gives
// 4294967295 and stays, 'A' gives 0 and becomes 'a'.
static uint32_t foldAscii(uint32_t ch) { return ch - 'A' < 26 ? ch + ('a' - 'A') : ch; }

// The case folding of a text, one code point after the other, then -1.
class Folding {
    Chars text;
    Chars map;  // the rest of the folding of the last code point

    static int64_t take(Chars& chs) {
        int64_t ch = chs.front();
        chs = chs.subspan(1);
        return ch;
    }

public:
    explicit Folding(Chars text) : text(text) {}

    int64_t next() {
        // The rest of a folding goes out before the next code point is read. If U+00DF folds to
        // ss, one call returns the first s and the next call the second.
        if (!map.empty()) return take(map);
        if (text.empty()) return -1;
        int64_t ch = take(text);
        if (ch < 0x80) return foldAscii(uint32_t(ch));
        PB_CHECK( PB_CHAR_OK( ch ) );
        map = pb::unicode::caseFold(uint32_t(ch));
        return map.empty() ? ch : take(map);
    }
};

// How many code points at the start of both texts are alike but for the case of ASCII letters.
static size_t alikeInAscii(const uint32_t* a, const uint32_t* b, size_t length) {
    constexpr size_t block = 8;  // compared as vectors
    size_t alike = 0;
    // A block that differs is not counted, and the last loop finds the exact place. With the first
    // difference at 10, the block at 0 passes, the one at 8 ends this loop, and the last loop
    // counts 8 and 9, which gives 10.
    for (uint32_t difference = 0; length - alike >= block; alike += block) {
        for (size_t i = 0; i < block; ++i) difference |= foldAscii(a[alike + i]) ^ foldAscii(b[alike + i]);
        if (difference) break;
    }
    while (alike < length && foldAscii(a[alike]) == foldAscii(b[alike])) ++alike;
    return alike;
}

static int64_t compareCaseFold(Chars a, Chars b) {
    // This start can be skipped because each code point folds without regard to its neighbours, so
    // both texts fold alike up to here.
    size_t alike = alikeInAscii(a.data(), b.data(), std::min(a.size(), b.size()));
    Folding foldedA(a.subspan(alike));
    Folding foldedB(b.subspan(alike));
    while (true) {
        int64_t chA = foldedA.next();
        int64_t chB = foldedB.next();
        // The end, -1, is less than any code point, so a text sorts before its own extensions: ab
        // against abc gives -1.
        if (chA != chB) return chA < chB ? -1 : 1;
        if (chA < 0) return 0;
    }
}

int64_t pbStringCompareCaseFold(PbString* a, PbString* b) { return compareCaseFold(pb::chars(a), pb::chars(b)); }

int pbStringEqualsCaseFold(PbString* a, PbString* b) { return pbStringCompareCaseFold(a, b) == 0; }

int pbStringEqualsCaseFoldCstr(PbString* pbs, const char* text, int64_t length) {
    return compareCaseFold(pb::chars(pbs), TextArgument(text, length)) == 0;
}

int pbStringEqualsCaseFoldWcstr(PbString* pbs, const wchar_t* text, int64_t length) {
    return compareCaseFold(pb::chars(pbs), TextArgument(text, length)) == 0;
}

int pbStringEqualsCharsCaseFold(PbString* pbs, const uint32_t* chs, int64_t chsLength) {
    PB_CHECK( chsLength >= 0 );
    PB_CHECK( chsLength == 0 || chs );
    // Covers the whole array. Folding checks only the non-ASCII code points that it reaches, and
    // would miss a bad one behind the first difference.
    PB_CHECK( pbCharsAllOk( chs, chsLength ) );
    return compareCaseFold(pb::chars(pbs), {chs, size_t(chsLength)}) == 0;
}

int pbStringEqualsCharCaseFold(PbString* pbs, uint32_t ch) { return pbStringEqualsCharsCaseFold(pbs, &ch, 1); }

// Maps each code point by itself: those around it play no part.
static void mapCase(Ref<PbString>* pbs, Chars mapping(uint32_t ch)) {
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    Chars text = pb::chars(*pbs);
    if (text.empty()) return;
    // Takes ch by reference, because without a mapping the result is a span over ch itself, which
    // would dangle if ch were a copy.
    auto mapped = [mapping](const uint32_t& ch) {
        PB_CHECK( PB_CHAR_OK( ch ) );
        Chars map = mapping(ch);
        return map.empty() ? Chars(&ch, 1) : map;
    };
    // A mapping may be longer than one code point, so a first pass adds up the lengths and a
    // second one writes. A text of 5 in which one code point maps to 2 needs 6.
    int64_t length = 0;
    for (const uint32_t& ch : text) length += std::ssize(mapped(ch));
    Ref<PbString> result = pbStringCreate();
    pbStringAppendCharRun(&result, 0, length);
    uint32_t* dest = pbStringMutableBacking(&result);
    for (const uint32_t& ch : text)
        for (uint32_t each : mapped(ch)) *dest++ = each;
    // Comes last, as text still points into the old string, whose reference is released with
    // result on return.
    std::swap(*pbs, result);
}

void pbStringToUpper(Ref<PbString>* pbs) { mapCase(pbs, pb::unicode::upperCase); }

void pbStringToLower(Ref<PbString>* pbs) { mapCase(pbs, pb::unicode::lowerCase); }

void pbStringToCaseFold(Ref<PbString>* pbs) { mapCase(pbs, pb::unicode::caseFold); }

void pbStringNormalize(Ref<PbString>* pbs, int64_t nf) {
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    PB_CHECK( PB_UNICODE_NORMAL_FORM_OK( nf ) );
    Ref<PbString> normalized = pb::unicode::normalize(*pbs, nf);
    // The caller's reference changes only once the new string is complete, and normalized then
    // releases the old one.
    std::swap(*pbs, normalized);
}
