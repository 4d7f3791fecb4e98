// Prefixes and suffixes, searching, splitting and joining.
#include <algorithm>
#include <cwchar>
#include "pb/base/text/pb_string.h"
#include "pb/base/text/pb_string_argument.h"
#include "pb/base/value/pb_vector.h"
#include "pb/unicode/pb_unicode_lookup.h"

using pb::TextArgument;
using pb::unicode::isWhiteSpace;
using Chars = std::span<const uint32_t>;

// An empty string counts as blank, since all_of is true for an empty range.
int pbStringIsBlank(PbString* pbs) { return std::ranges::all_of(pb::chars(pbs), isWhiteSpace); }

static bool beginsWith(Chars text, Chars sub) {
    // The size is compared first because first() must not be asked for more elements than the span
    // has. An empty sub matches every text.
    return text.size() >= sub.size() && std::ranges::equal(text.first(sub.size()), sub);
}

static bool endsWith(Chars text, Chars sub) {
    return text.size() >= sub.size() && std::ranges::equal(text.last(sub.size()), sub);
}

// Checks the code points a caller passes as a prefix or suffix. Unlike pattern below, it accepts
// an empty text, and then even a null pointer, because every string begins and ends with the empty
// text.
static Chars affix(const uint32_t* sub, int64_t subLen) {
    PB_CHECK( subLen >= 0 );
    PB_CHECK( sub || subLen == 0 );
    PB_CHECK( pbCharsAllOk( sub, subLen ) );
    return {sub, size_t(subLen)};
}

int pbStringBeginsWith(PbString* pbs, PbString* sub) { return beginsWith(pb::chars(pbs), pb::chars(sub)); }

int pbStringBeginsWithChars(PbString* pbs, const uint32_t* sub, int64_t subLen) {
    return beginsWith(pb::chars(pbs), affix(sub, subLen));
}

// The parameter serves as an array of one element, so ch passes through the same check in affix as
// longer texts do.
int pbStringBeginsWithChar(PbString* pbs, uint32_t ch) { return pbStringBeginsWithChars(pbs, &ch, 1); }

int pbStringBeginsWithCstr(PbString* pbs, const char* text, int64_t length) {
    // The TextArgument is a temporary that converts itself to a span and lives until beginsWith
    // has returned.
    return beginsWith(pb::chars(pbs), TextArgument(text, length));
}

int pbStringBeginsWithWcstr(PbString* pbs, const wchar_t* text, int64_t length) {
    return beginsWith(pb::chars(pbs), TextArgument(text, length));
}

int pbStringEndsWith(PbString* pbs, PbString* sub) { return endsWith(pb::chars(pbs), pb::chars(sub)); }

int pbStringEndsWithChars(PbString* pbs, const uint32_t* sub, int64_t subLen) {
    return endsWith(pb::chars(pbs), affix(sub, subLen));
}

int pbStringEndsWithChar(PbString* pbs, uint32_t ch) { return pbStringEndsWithChars(pbs, &ch, 1); }

int pbStringEndsWithCstr(PbString* pbs, const char* text, int64_t length) {
    return endsWith(pb::chars(pbs), TextArgument(text, length));
}

int pbStringEndsWithWcstr(PbString* pbs, const wchar_t* text, int64_t length) {
    return endsWith(pb::chars(pbs), TextArgument(text, length));
}

// Returns the index from the beginning of text, not from offset, or -1. The casts let wmemchr do
// the scan, which relies on wchar_t being as wide as a code point here. The offset must not exceed
// the size of text, or the count would wrap around.
static int64_t findChar(Chars text, int64_t offset, uint32_t ch) {
    auto* wide = reinterpret_cast<const wchar_t*>(text.data());
    const wchar_t* found = wmemchr(wide + offset, wchar_t(ch), text.size() - size_t(offset));
    return found ? found - wide : -1;
}

// Jumps from one occurrence of the first code point of sub to the next and compares the rest only
// there. An offset equal to the length is allowed and finds nothing, while an empty sub is
// refused.
static int64_t find(PbString* pbs, int64_t offset, Chars sub) {
    PB_CHECK( pbs );
    PB_CHECK( offset >= 0 );
    PB_CHECK( offset <= pbStringLength( pbs ) );
    auto subLength = int64_t(sub.size());
    PB_CHECK( subLength > 0 );
    Chars text = pb::chars(pbs);
    // The number of positions at which sub still fits. With 6 code points and a sub of 3 these are
    // 0 to 3, so starts is 4. If sub is longer than the text, starts is 0 or less and the loop
    // does not run.
    int64_t starts = std::ssize(text) - subLength + 1;
    while (offset < starts) {
        // Only possible starts are scanned, so no time goes into a tail too short for a match.
        // Searching "abcabd" for "abd" tries 0, fails at the third code point, goes on from 1 and
        // returns 3.
        int64_t start = findChar(text.first(size_t(starts)), offset, sub[0]);
        // A negative start means that the first code point does not occur again, and it is
        // returned as the -1 for not found.
        if (start < 0 || beginsWith(text.subspan(size_t(start)), sub)) return start;
        offset = start + 1;
    }
    return -1;
}

static Chars pattern(const uint32_t* sub, int64_t subLength) {
    PB_CHECK( sub );
    PB_CHECK( subLength > 0 );
    return {sub, size_t(subLength)};
}

int64_t pbStringFind(PbString* pbs, int64_t offset, PbString* sub) { return find(pbs, offset, pb::chars(sub)); }

int64_t pbStringFindChars(PbString* pbs, int64_t offset, const uint32_t* sub, int64_t subLength) {
    return find(pbs, offset, pattern(sub, subLength));
}

int64_t pbStringFindChar(PbString* pbs, int64_t offset, uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    // The span refers to the parameter ch, which outlives the call.
    return find(pbs, offset, {&ch, 1});
}

int64_t pbStringFindCstr(PbString* pbs, int64_t offset, const char* text, int64_t length) {
    return find(pbs, offset, TextArgument(text, length));
}

int64_t pbStringFindWcstr(PbString* pbs, int64_t offset, const wchar_t* text, int64_t length) {
    return find(pbs, offset, TextArgument(text, length));
}

// Turns the offset of a search from the right into a position, with -1 standing for the end of the
// text. Other negative offsets are refused.
static int64_t checkRightOffset(PbString* pbs, int64_t offset) {
    PB_CHECK( pbs );
    PB_CHECK( offset >= 0 || offset == -1 );
    PB_CHECK( offset <= pbStringLength( pbs ) );
    return offset == -1 ? pbStringLength(pbs) : offset;
}

// Tries each start from the given one down to 0, so the match nearest to start wins. In "abab",
// "ab" is found at 2 from start 4, and at 0 from start 1.
static int64_t findBackwards(Chars text, int64_t start, Chars sub) {
    auto subLength = int64_t(sub.size());
    PB_CHECK( subLength > 0 );
    // A match cannot begin later than this. The clamp also lets callers pass the length of the
    // text as start.
    start = std::min(start, std::ssize(text) - subLength);
    while (start >= 0 && !beginsWith(text.subspan(size_t(start)), sub)) --start;
    // If sub is longer than the text, the clamp above can give less than -1, for example -3 for 1
    // and 4 code points. Callers get -1 for every failure.
    return std::max(start, int64_t(-1));
}

// The offset is the last position at which a match may begin, so the match itself may reach beyond
// it.
static int64_t findFromRight(PbString* pbs, int64_t offset, Chars sub) {
    int64_t start = checkRightOffset(pbs, offset);
    return findBackwards(pb::chars(pbs), start, sub);
}

int64_t pbStringFindFromRight(PbString* pbs, int64_t offset, PbString* sub) {
    return findFromRight(pbs, offset, pb::chars(sub));
}

int64_t pbStringFindCharsFromRight(PbString* pbs, int64_t offset, const uint32_t* sub, int64_t subLength) {
    return findFromRight(pbs, offset, pattern(sub, subLength));
}

int64_t pbStringFindCharFromRight(PbString* pbs, int64_t offset, uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    int64_t end = checkRightOffset(pbs, offset);
    // For a single code point the offset is exclusive, unlike in findFromRight: the search begins
    // just before it. An offset of 0 gives start -1 and so finds nothing.
    return findBackwards(pb::chars(pbs), end - 1, {&ch, 1});
}

int64_t pbStringFindFromRightCstr(PbString* pbs, int64_t offset, const char* text, int64_t length) {
    return findFromRight(pbs, offset, TextArgument(text, length));
}

int64_t pbStringFindFromRightWcstr(PbString* pbs, int64_t offset, const wchar_t* text, int64_t length) {
    return findFromRight(pbs, offset, TextArgument(text, length));
}

// Takes the half-open range from begin to end, which must not be negative in size. An empty range
// adds an empty string.
static void appendPart(Ref<PbVector>& parts, PbString* pbs, int64_t begin, int64_t end) {
    pbVectorAppendString(&parts, Ref(pbStringCreateFromInner(pbs, begin, end - begin)));
}

// The result has at least one part, and maxParts limits the number of parts, not of cuts.
// Splitting "a,b,c" at "," with maxParts 2 gives "a" and "b,c".
static New<PbVector> split(PbString* pbs, Chars sep, int64_t maxParts) {
    PB_CHECK( pbs );
    if (maxParts != -1) PB_CHECK( maxParts > 0 );
    Ref<PbVector> parts = pbVectorCreate();
    int64_t pos = 0;
    int64_t length = pbStringLength(pbs);
    // Since part starts at 1 and grows, it does not meet a maxParts of -1, which therefore means
    // no limit. With maxParts 1 nothing is cut.
    for (int64_t part = 1; part != maxParts && pos < length; ++part) {
        int64_t end = find(pbs, pos, sep);
        if (end < 0) break;
        appendPart(parts, pbs, pos, end);
        // The search goes on behind the separator, so matches do not overlap: "aaa" split at "aa"
        // gives an empty part and "a".
        pos = end + std::ssize(sep);
    }
    // The rest is added even when it is empty. So "a," gives "a" and an empty part, and an empty
    // text gives one empty part.
    appendPart(parts, pbs, pos, length);
    return parts;
}

New<PbVector> pbStringSplit(PbString* pbs, PbString* sep, int64_t maxParts) {
    PB_CHECK( sep );
    // find refuses an empty separator too, but split does not call it for an empty text or with
    // maxParts 1. This check makes the rule hold in those cases as well.
    PB_CHECK( pbStringLength( sep ) );
    return split(pbs, pb::chars(sep), maxParts);
}

New<PbVector> pbStringSplitChars(PbString* pbs, const uint32_t* sep, int64_t sepLength, int64_t maxParts) {
    // Going through a string object brings in the check for an empty separator. The temporary Ref
    // keeps that object until the split is done.
    return pbStringSplit(pbs, Ref(pbStringCreateFromCharsCopy(sep, sepLength)), maxParts);
}

New<PbVector> pbStringSplitChar(PbString* pbs, uint32_t sep, int64_t maxParts) {
    PB_CHECK( PB_CHAR_OK( sep ) );
    // A single code point cannot be an empty separator, so split is called directly and no string
    // is made.
    return split(pbs, {&sep, 1}, maxParts);
}

New<PbVector> pbStringSplitCstr(PbString* pbs, const char* text, int64_t length, int64_t maxParts) {
    return pbStringSplit(pbs, Ref(pbStringCreateFromCstr(text, length)), maxParts);
}

New<PbVector> pbStringSplitWcstr(PbString* pbs, const wchar_t* text, int64_t length, int64_t maxParts) {
    return pbStringSplit(pbs, Ref(pbStringCreateFromWcstr(text, length)), maxParts);
}

static int64_t leadingSpace(Chars text) { return std::ranges::find_if_not(text, isWhiteSpace) - text.begin(); }

// Counts from the end. For a text of white space only, the result is the whole length, just as in
// leadingSpace.
static int64_t trailingSpace(Chars text) {
    auto end = text.rbegin();
    while (end != text.rend() && isWhiteSpace(*end)) ++end;
    return end - text.rbegin();
}

// Each part but the last ends at one white-space code point, and further ones are skipped. If maxParts is reached, the
// last part begins right after that one code point, so it may begin with white space.
New<PbVector> pbStringSplitWhitespace(PbString* pbs, int64_t maxParts) {
    if (maxParts != -1) PB_CHECK( maxParts > 0 );
    Ref<PbVector> parts = pbVectorCreate();
    Chars text = pb::chars(pbs);
    int64_t pos = leadingSpace(text);
    // In a text of white space only, both counts cover everything: for 3 blanks pos is 3 and the
    // difference is 0. Without max the last part would have length -3; with it, the result is one
    // empty part.
    int64_t length = std::max(pos, std::ssize(text) - trailingSpace(text));
    for (int64_t part = 1; part != maxParts; ++part) {
        while (pos < length && isWhiteSpace(text[size_t(pos)])) ++pos;
        int64_t end = pos;
        while (end < length && !isWhiteSpace(text[size_t(end)])) ++end;
        // Trailing white space lies beyond length, so reaching length means that this is the last
        // word. Its start stays in pos for the append after the loop.
        if (end == length) break;
        appendPart(parts, pbs, pos, end);
        // Skips just one code point. With maxParts 2, " a  b c " gives "a" and " b c", the second
        // with one of the two blanks.
        pos = end + 1;
    }
    appendPart(parts, pbs, pos, length);
    return parts;
}

void pbStringTrimLeading(Ref<PbString>* pbs) {
    PB_CHECK( pbs );
    pbStringDelLeading(pbs, leadingSpace(pb::chars(*pbs)));
}

void pbStringTrimTrailing(Ref<PbString>* pbs) {
    PB_CHECK( pbs );
    pbStringDelTrailing(pbs, trailingSpace(pb::chars(*pbs)));
}

void pbStringTrim(Ref<PbString>* pbs) {
    // Each step measures the text as it is at that time. If the first one has emptied a blank
    // string, the second finds 0 code points to delete.
    pbStringTrimLeading(pbs);
    pbStringTrimTrailing(pbs);
}

// The source or the delimiter may be the destination itself. A second reference then keeps its text as it was.
void pbStringDelimitedAppend(Ref<PbString>* dest, PbString* src, PbString* delimiter) {
    PB_CHECK( dest );
    PB_CHECK( src );
    PB_CHECK( delimiter );
    // If dest holds "ab" and is also the source, appending "," must not change the source, or the
    // result would be "ab,ab," and not "ab,ab". The reference has to be taken before the first
    // append.
    Ref<PbString> held = *dest == src || *dest == delimiter ? *dest : nullptr;
    // An empty destination gets no delimiter, so a list can be built in a loop from an empty
    // string. An empty source does not suppress it: "a" with "," and an empty source becomes "a,".
    if (pbStringLength(*dest)) pbStringAppend(dest, delimiter);
    pbStringAppend(dest, src);
}

void pbStringDelimitedPrepend(Ref<PbString>* dest, PbString* src, PbString* delimiter) {
    PB_CHECK( dest );
    PB_CHECK( src );
    PB_CHECK( delimiter );
    Ref<PbString> held = *dest == src || *dest == delimiter ? *dest : nullptr;
    // The delimiter goes in first because each prepend puts its text at the very front: "b"
    // becomes ",b" and then "a,b".
    if (pbStringLength(*dest)) pbStringPrepend(dest, delimiter);
    pbStringPrepend(dest, src);
}

void pbStringDelimitedAppendCstr(Ref<PbString>* dest, const char* src, int64_t srcLength, const char* delimiter,
                                 int64_t delimiterLength) {
    // Both texts become strings of their own before the destination is touched, and the
    // temporaries live until the call has returned.
    pbStringDelimitedAppend(dest, Ref(pbStringCreateFromCstr(src, srcLength)),
                            Ref(pbStringCreateFromCstr(delimiter, delimiterLength)));
}

void pbStringDelimitedAppendCstrSource(Ref<PbString>* dest, const char* src, int64_t srcLength, PbString* delimiter) {
    // Only the source is converted. The delimiter may still be the string that dest holds, which
    // the called function handles.
    pbStringDelimitedAppend(dest, Ref(pbStringCreateFromCstr(src, srcLength)), delimiter);
}

void pbStringDelimitedAppendCstrDelimiter(Ref<PbString>* dest, PbString* src, const char* delimiter,
                                          int64_t delimiterLength) {
    pbStringDelimitedAppend(dest, src, Ref(pbStringCreateFromCstr(delimiter, delimiterLength)));
}

void pbStringDelimitedAppendWcstr(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength, const wchar_t* delimiter,
                                  int64_t delimiterLength) {
    pbStringDelimitedAppend(dest, Ref(pbStringCreateFromWcstr(src, srcLength)),
                            Ref(pbStringCreateFromWcstr(delimiter, delimiterLength)));
}

void pbStringDelimitedAppendWcstrSource(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength,
                                        PbString* delimiter) {
    pbStringDelimitedAppend(dest, Ref(pbStringCreateFromWcstr(src, srcLength)), delimiter);
}

void pbStringDelimitedAppendWcstrDelimiter(Ref<PbString>* dest, PbString* src, const wchar_t* delimiter,
                                           int64_t delimiterLength) {
    pbStringDelimitedAppend(dest, src, Ref(pbStringCreateFromWcstr(delimiter, delimiterLength)));
}

void pbStringDelimitedAppendCharsDelimiter(Ref<PbString>* dest, PbString* src, const uint32_t* delimiter,
                                           int64_t delimiterLength) {
    // The delimiter is made into a string before dest changes, and the null and length rules are
    // those of pbStringCreateFromCharsCopy.
    pbStringDelimitedAppend(dest, src, Ref(pbStringCreateFromCharsCopy(delimiter, delimiterLength)));
}

void pbStringDelimitedAppendCharDelimiter(Ref<PbString>* dest, PbString* src, uint32_t delimiter) {
    // Passes the address of its own parameter, which stays valid for the whole call.
    pbStringDelimitedAppendCharsDelimiter(dest, src, &delimiter, 1);
}

void pbStringDelimitedPrependCstr(Ref<PbString>* dest, const char* src, int64_t srcLength, const char* delimiter,
                                  int64_t delimiterLength) {
    pbStringDelimitedPrepend(dest, Ref(pbStringCreateFromCstr(src, srcLength)),
                             Ref(pbStringCreateFromCstr(delimiter, delimiterLength)));
}

void pbStringDelimitedPrependCstrSource(Ref<PbString>* dest, const char* src, int64_t srcLength, PbString* delimiter) {
    pbStringDelimitedPrepend(dest, Ref(pbStringCreateFromCstr(src, srcLength)), delimiter);
}

void pbStringDelimitedPrependCstrDelimiter(Ref<PbString>* dest, PbString* src, const char* delimiter,
                                           int64_t delimiterLength) {
    pbStringDelimitedPrepend(dest, src, Ref(pbStringCreateFromCstr(delimiter, delimiterLength)));
}

void pbStringDelimitedPrependWcstr(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength, const wchar_t* delimiter,
                                   int64_t delimiterLength) {
    pbStringDelimitedPrepend(dest, Ref(pbStringCreateFromWcstr(src, srcLength)),
                             Ref(pbStringCreateFromWcstr(delimiter, delimiterLength)));
}

void pbStringDelimitedPrependWcstrSource(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength,
                                         PbString* delimiter) {
    pbStringDelimitedPrepend(dest, Ref(pbStringCreateFromWcstr(src, srcLength)), delimiter);
}

void pbStringDelimitedPrependWcstrDelimiter(Ref<PbString>* dest, PbString* src, const wchar_t* delimiter,
                                            int64_t delimiterLength) {
    pbStringDelimitedPrepend(dest, src, Ref(pbStringCreateFromWcstr(delimiter, delimiterLength)));
}

void pbStringDelimitedPrependCharsDelimiter(Ref<PbString>* dest, PbString* src, const uint32_t* delimiter,
                                            int64_t delimiterLength) {
    // As with appending, the string for the delimiter exists before the first prepend to dest.
    pbStringDelimitedPrepend(dest, src, Ref(pbStringCreateFromCharsCopy(delimiter, delimiterLength)));
}

void pbStringDelimitedPrependCharDelimiter(Ref<PbString>* dest, PbString* src, uint32_t delimiter) {
    pbStringDelimitedPrependCharsDelimiter(dest, src, &delimiter, 1);
}
