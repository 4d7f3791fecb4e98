// Text: a sequence of code points. A string is a value: a change goes to the caller's reference, and copies the text
// first when others hold it too. Text of up to 64 code points is stored in the object itself.
//
// Functions that take text come in variants: Cstr is UTF-8 and Wcstr wide text, both with a length or -1 (up to the
// NUL), Chars an array of code points, Char one of them, Obj the text of any object, Format text from a format and
// arguments.
#pragma once
#include <cstdarg>
#include <span>
#include <string>
#include <string_view>
#include "pb/object/pb_object.h"
#include "pb/sys/pb_chars.h"

struct PbVector;

extern "C" {
PB_TYPE(PbString, pbString, pb, PB_STRING);
void pb___StringStartup();
void pb___StringShutdown();

New<PbString> pbStringCreate();  // the shared empty string
New<PbString> pbStringCreateFrom(PbString* src);
New<PbString> pbStringCreateFromAscii(const char* text, int64_t length);
New<PbString> pbStringCreateFromCstr(const char* text, int64_t length);
New<PbString> pbStringCreateFromUtf8(const char* text, int64_t length);
New<PbString> pbStringCreateFromWcstr(const wchar_t* text, int64_t length);
New<PbString> pbStringCreateFromCharsCopy(const uint32_t* chs, int64_t chsLength);
New<PbString> pbStringCreateFromCharsUse(uint32_t* chs, int64_t chsLength);  // takes the block over unless length is 0
New<PbString> pbStringCreateFromLeading(PbString* src, int64_t count);
New<PbString> pbStringCreateFromTrailing(PbString* src, int64_t count);
New<PbString> pbStringCreateFromInner(PbString* src, int64_t offset, int64_t count);
New<PbString> pbStringCreateFromOuter(PbString* src, int64_t offset, int64_t count);
New<PbString> pbStringCreateFromFormat(PbString* format, ...);
New<PbString> pbStringCreateFromFormatArgList(PbString* format, va_list args);
New<PbString> pbStringCreateFromFormatCstr(const char* format, int64_t length, ...);
New<PbString> pbStringCreateFromFormatCstrArgList(const char* format, int64_t length, va_list args);
New<PbString> pbStringCreateFromFormatWcstr(const wchar_t* format, int64_t length, ...);
New<PbString> pbStringCreateFromFormatWcstrArgList(const wchar_t* format, int64_t length, va_list args);

int64_t pbStringLength(PbString* pbs);
const uint32_t* pbStringBacking(PbString* pbs);  // valid as long as the object is held and unchanged; no NUL at the end
uint32_t* pbStringMutableBacking(PbString** pbs);
uint32_t pbStringCharAt(PbString* pbs, int64_t idx);

void pbStringInsert(PbString** dest, int64_t idx, PbString* src);
void pbStringInsertLeading(PbString** dest, int64_t idx, PbString* src, int64_t count);
void pbStringInsertTrailing(PbString** dest, int64_t idx, PbString* src, int64_t count);
void pbStringInsertInner(PbString** dest, int64_t idx, PbString* src, int64_t offset, int64_t count);
void pbStringInsertOuter(PbString** dest, int64_t idx, PbString* src, int64_t offset, int64_t count);
void pbStringInsertChars(PbString** dest, int64_t idx, const uint32_t* chs, int64_t chsLength);
void pbStringInsertChar(PbString** dest, int64_t idx, uint32_t ch);
void pbStringInsertCharRun(PbString** dest, int64_t idx, uint32_t ch, int64_t count);
void pbStringInsertCstr(PbString** dest, int64_t idx, const char* text, int64_t length);
void pbStringInsertWcstr(PbString** dest, int64_t idx, const wchar_t* text, int64_t length);
void pbStringInsertObj(PbString** dest, int64_t idx, PbObj* obj);
void pbStringInsertFormat(PbString** dest, int64_t idx, PbString* format, ...);
void pbStringInsertFormatArgList(PbString** dest, int64_t idx, PbString* format, va_list args);
void pbStringInsertFormatCstr(PbString** dest, int64_t idx, const char* format, int64_t length, ...);
void pbStringInsertFormatCstrArgList(PbString** dest, int64_t idx, const char* format, int64_t length, va_list args);
void pbStringInsertFormatWcstr(PbString** dest, int64_t idx, const wchar_t* format, int64_t length, ...);
void pbStringInsertFormatWcstrArgList(PbString** dest, int64_t idx, const wchar_t* format, int64_t length,
                                      va_list args);

void pbStringPrepend(PbString** dest, PbString* src);
void pbStringPrependLeading(PbString** dest, PbString* src, int64_t count);
void pbStringPrependTrailing(PbString** dest, PbString* src, int64_t count);
void pbStringPrependInner(PbString** dest, PbString* src, int64_t offset, int64_t count);
void pbStringPrependOuter(PbString** dest, PbString* src, int64_t offset, int64_t count);
void pbStringPrependChars(PbString** dest, const uint32_t* chs, int64_t chsLength);
void pbStringPrependChar(PbString** dest, uint32_t ch);
void pbStringPrependCharRun(PbString** dest, uint32_t ch, int64_t count);
void pbStringPrependCstr(PbString** dest, const char* text, int64_t length);
void pbStringPrependWcstr(PbString** dest, const wchar_t* text, int64_t length);
void pbStringPrependObj(PbString** dest, PbObj* obj);
void pbStringPrependFormat(PbString** dest, PbString* format, ...);
void pbStringPrependFormatArgList(PbString** dest, PbString* format, va_list args);
void pbStringPrependFormatCstr(PbString** dest, const char* format, int64_t length, ...);
void pbStringPrependFormatCstrArgList(PbString** dest, const char* format, int64_t length, va_list args);
void pbStringPrependFormatWcstr(PbString** dest, const wchar_t* format, int64_t length, ...);
void pbStringPrependFormatWcstrArgList(PbString** dest, const wchar_t* format, int64_t length, va_list args);

void pbStringAppend(PbString** dest, PbString* src);
void pbStringAppendLeading(PbString** dest, PbString* src, int64_t count);
void pbStringAppendTrailing(PbString** dest, PbString* src, int64_t count);
void pbStringAppendInner(PbString** dest, PbString* src, int64_t offset, int64_t count);
void pbStringAppendOuter(PbString** dest, PbString* src, int64_t offset, int64_t count);
void pbStringAppendChars(PbString** dest, const uint32_t* chs, int64_t chsLength);
void pbStringAppendChar(PbString** dest, uint32_t ch);
void pbStringAppendCharRun(PbString** dest, uint32_t ch, int64_t count);
void pbStringAppendCstr(PbString** dest, const char* text, int64_t length);
void pbStringAppendWcstr(PbString** dest, const wchar_t* text, int64_t length);
void pbStringAppendObj(PbString** dest, PbObj* obj);
void pbStringAppendFormat(PbString** dest, PbString* format, ...);
void pbStringAppendFormatArgList(PbString** dest, PbString* format, va_list args);
void pbStringAppendFormatCstr(PbString** dest, const char* format, int64_t length, ...);
void pbStringAppendFormatCstrArgList(PbString** dest, const char* format, int64_t length, va_list args);
void pbStringAppendFormatWcstr(PbString** dest, const wchar_t* format, int64_t length, ...);
void pbStringAppendFormatWcstrArgList(PbString** dest, const wchar_t* format, int64_t length, va_list args);

// The source, and between it and a destination that is not empty the delimiter.
void pbStringDelimitedAppend(PbString** dest, PbString* src, PbString* delimiter);
void pbStringDelimitedAppendCstr(PbString** dest, const char* src, int64_t srcLength, const char* delimiter,
                                 int64_t delimiterLength);
void pbStringDelimitedAppendCstrSource(PbString** dest, const char* src, int64_t srcLength, PbString* delimiter);
void pbStringDelimitedAppendCstrDelimiter(PbString** dest, PbString* src, const char* delimiter,
                                          int64_t delimiterLength);
void pbStringDelimitedAppendWcstr(PbString** dest, const wchar_t* src, int64_t srcLength, const wchar_t* delimiter,
                                  int64_t delimiterLength);
void pbStringDelimitedAppendWcstrSource(PbString** dest, const wchar_t* src, int64_t srcLength, PbString* delimiter);
void pbStringDelimitedAppendWcstrDelimiter(PbString** dest, PbString* src, const wchar_t* delimiter,
                                           int64_t delimiterLength);
void pbStringDelimitedAppendCharDelimiter(PbString** dest, PbString* src, uint32_t delimiter);
void pbStringDelimitedAppendCharsDelimiter(PbString** dest, PbString* src, const uint32_t* delimiter,
                                           int64_t delimiterLength);
void pbStringDelimitedPrepend(PbString** dest, PbString* src, PbString* delimiter);
void pbStringDelimitedPrependCstr(PbString** dest, const char* src, int64_t srcLength, const char* delimiter,
                                  int64_t delimiterLength);
void pbStringDelimitedPrependCstrSource(PbString** dest, const char* src, int64_t srcLength, PbString* delimiter);
void pbStringDelimitedPrependCstrDelimiter(PbString** dest, PbString* src, const char* delimiter,
                                           int64_t delimiterLength);
void pbStringDelimitedPrependWcstr(PbString** dest, const wchar_t* src, int64_t srcLength, const wchar_t* delimiter,
                                   int64_t delimiterLength);
void pbStringDelimitedPrependWcstrSource(PbString** dest, const wchar_t* src, int64_t srcLength, PbString* delimiter);
void pbStringDelimitedPrependWcstrDelimiter(PbString** dest, PbString* src, const wchar_t* delimiter,
                                            int64_t delimiterLength);
void pbStringDelimitedPrependCharDelimiter(PbString** dest, PbString* src, uint32_t delimiter);
void pbStringDelimitedPrependCharsDelimiter(PbString** dest, PbString* src, const uint32_t* delimiter,
                                            int64_t delimiterLength);

void pbStringSetCharAt(PbString** pbs, int64_t idx, uint32_t ch);  // -1 prepends, the length appends
void pbStringDelLeading(PbString** pbs, int64_t count);
void pbStringDelTrailing(PbString** pbs, int64_t count);
void pbStringDelInner(PbString** pbs, int64_t offset, int64_t count);
void pbStringDelOuter(PbString** pbs, int64_t offset, int64_t count);
void pbStringClear(PbString** pbs);
void pbStringSanitize(PbString** pbs);  // joins surrogate pairs and drops single ones
void pbStringTrim(PbString** pbs);
void pbStringTrimLeading(PbString** pbs);
void pbStringTrimTrailing(PbString** pbs);
void pbStringToUpper(PbString** pbs);
void pbStringToLower(PbString** pbs);
void pbStringToCaseFold(PbString** pbs);
void pbStringNormalize(PbString** pbs, int64_t nf);

int pbStringEqualsChars(PbString* pbs, const uint32_t* chs, int64_t chsLen);
int pbStringEqualsChar(PbString* pbs, uint32_t ch);
int pbStringEqualsCstr(PbString* pbs, const char* text, int64_t length);
int pbStringEqualsWcstr(PbString* pbs, const wchar_t* text, int64_t length);
int64_t pbStringCompareCaseFold(PbString* a, PbString* b);
int pbStringEqualsCaseFold(PbString* a, PbString* b);
int pbStringEqualsCaseFoldCstr(PbString* pbs, const char* text, int64_t length);
int pbStringEqualsCaseFoldWcstr(PbString* pbs, const wchar_t* text, int64_t length);
int pbStringEqualsCharsCaseFold(PbString* pbs, const uint32_t* chs, int64_t chsLength);
int pbStringEqualsCharCaseFold(PbString* pbs, uint32_t ch);

int pbStringIsBlank(PbString* pbs);
int pbStringBeginsWith(PbString* pbs, PbString* sub);
int pbStringBeginsWithChars(PbString* pbs, const uint32_t* sub, int64_t subLen);
int pbStringBeginsWithChar(PbString* pbs, uint32_t ch);
int pbStringBeginsWithCstr(PbString* pbs, const char* text, int64_t length);
int pbStringBeginsWithWcstr(PbString* pbs, const wchar_t* text, int64_t length);
int pbStringEndsWith(PbString* pbs, PbString* sub);
int pbStringEndsWithChars(PbString* pbs, const uint32_t* sub, int64_t subLen);
int pbStringEndsWithChar(PbString* pbs, uint32_t ch);
int pbStringEndsWithCstr(PbString* pbs, const char* text, int64_t length);
int pbStringEndsWithWcstr(PbString* pbs, const wchar_t* text, int64_t length);

// The first match at or after the offset, or -1.
int64_t pbStringFind(PbString* pbs, int64_t offset, PbString* sub);
int64_t pbStringFindChars(PbString* pbs, int64_t offset, const uint32_t* sub, int64_t subLength);
int64_t pbStringFindChar(PbString* pbs, int64_t offset, uint32_t ch);
int64_t pbStringFindCstr(PbString* pbs, int64_t offset, const char* text, int64_t length);
int64_t pbStringFindWcstr(PbString* pbs, int64_t offset, const wchar_t* text, int64_t length);
// The last match that begins at or before the offset; -1 searches from the end. A single code point is searched
// strictly before the offset.
int64_t pbStringFindFromRight(PbString* pbs, int64_t offset, PbString* sub);
int64_t pbStringFindCharsFromRight(PbString* pbs, int64_t offset, const uint32_t* sub, int64_t subLength);
int64_t pbStringFindCharFromRight(PbString* pbs, int64_t offset, uint32_t ch);
int64_t pbStringFindFromRightCstr(PbString* pbs, int64_t offset, const char* text, int64_t length);
int64_t pbStringFindFromRightWcstr(PbString* pbs, int64_t offset, const wchar_t* text, int64_t length);

// A vector of strings, at least one; maxParts -1 sets no limit.
New<PbVector> pbStringSplit(PbString* pbs, PbString* sep, int64_t maxParts);
New<PbVector> pbStringSplitChars(PbString* pbs, const uint32_t* sep, int64_t sepLength, int64_t maxParts);
New<PbVector> pbStringSplitChar(PbString* pbs, uint32_t sep, int64_t maxParts);
New<PbVector> pbStringSplitCstr(PbString* pbs, const char* text, int64_t length, int64_t maxParts);
New<PbVector> pbStringSplitWcstr(PbString* pbs, const wchar_t* text, int64_t length, int64_t maxParts);
New<PbVector> pbStringSplitWhitespace(PbString* pbs, int64_t maxParts);

// A block for pbMemFree, or null when the result has no element. The length counts the NUL.
char* pbStringConvertToAscii(PbString* pbs, int addNul, int64_t* length);
char* pbStringConvertToCstr(PbString* pbs, int addNul, int64_t* length);
char* pbStringConvertToUtf8(PbString* pbs, int addNul, int64_t* length);
wchar_t* pbStringConvertToWcstr(PbString* pbs, int addNul, int64_t* length);

// Reads a value at the offset, from at most maxChars code points (-1: all), and tells how many it took.
int pbStringScanBool(PbString* pbs, int64_t offset, int64_t maxChars, int allowNumbers, int* value, int64_t* count);
int pbStringScanInt(PbString* pbs, int64_t offset, int64_t maxChars, int64_t base, int64_t* value, int64_t* count);
int pbStringScanReal(PbString* pbs, int64_t offset, int64_t maxChars, int64_t base, double* value, int64_t* count);
}

// In a variadic function: hands the arguments after the last named one to a call, as args.
#define PB_WITH_ARGS(last, ...) \
    do {                        \
        va_list args;           \
        va_start(args, last);   \
        __VA_ARGS__;            \
        va_end(args);           \
    } while (false)

namespace pb {
// What pbStringBacking lends.
inline std::span<const uint32_t> chars(PbString* pbs) { return {pbStringBacking(pbs), size_t(pbStringLength(pbs))}; }

// To and from the texts of C++, in UTF-8.
inline New<PbString> string(std::string_view text) { return pbStringCreateFromCstr(text.data(), int64_t(text.size())); }

inline std::string text(PbString* pbs) {
    auto convert = [chs = pb::chars(pbs)](char* dest, int64_t length) {
        return pbCharsConvertToCstr(dest, length, chs.data(), int64_t(chs.size()), PB_FALSE);
    };
    std::string result(size_t(convert(nullptr, 0)), '\0');
    convert(result.data(), int64_t(result.size()));
    return result;
}
}  // namespace pb
