// Text, as a sequence of Unicode code points. Lengths, indexes and offsets count code points. As with every value (see
// pb_object.h), any thread may read it, and a function that changes it first replaces the caller's reference by a copy
// if others hold it too. Strings are ordered by their code points. A text of up to 64 code points needs no memory
// beside the object.
//
// The end of a function's name says in which form it takes its text:
//     Cstr, Wcstr      UTF-8 or wide text, with its length in bytes or wchar_t, or -1 for "up to the NUL". Malformed
//                      text is repaired as pb_chars.h describes; it is never refused.
//     Chars, Char      an array of code points, or a single one
//     CharRun          count copies of one code point
//     Obj              the text of any object (pbObjToString)
//     Format           a format and its arguments (pb_format.h); with ArgList, the arguments are a va_list
//     Leading          the first count code points of src
//     Trailing         the last count code points of src
//     Inner            count code points of src, from offset on
//     Outer            all of src except that range
//
// No function returns null unless its comment says so. These end the process: a null string, an index or range that
// does not lie within its string, a negative count, and an attempt to put a code point above 0x10FFFF into a string.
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

// Create returns the empty string that everybody shares. FromAscii turns each byte above 127 into U+FFFD, and FromUtf8
// is the same as FromCstr. FromCharsUse takes over a block from pbMemAlloc, except that the block stays the caller's if
// chsLength is 0.
New<PbString> pbStringCreate();
New<PbString> pbStringCreateFrom(PbString* src);
New<PbString> pbStringCreateFromAscii(const char* text, int64_t length);
New<PbString> pbStringCreateFromCstr(const char* text, int64_t length);
New<PbString> pbStringCreateFromUtf8(const char* text, int64_t length);
New<PbString> pbStringCreateFromWcstr(const wchar_t* text, int64_t length);
New<PbString> pbStringCreateFromCharsCopy(const uint32_t* chs, int64_t chsLength);
New<PbString> pbStringCreateFromCharsUse(uint32_t* chs, int64_t chsLength);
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
uint32_t pbStringCharAt(PbString* pbs, int64_t idx);

// These lend the code points, without a NUL at the end, for as long as the string is held and no function changes it.
// MutableBacking first makes the string the caller's own, so that its code points may be overwritten.
const uint32_t* pbStringBacking(PbString* pbs);
uint32_t* pbStringMutableBacking(Ref<PbString>* pbs);

// Insert puts the text before the code point at idx, which may be anything from 0 to the length. Here and in Prepend
// and Append, src may be the destination itself, and chs or a wide text what pbStringBacking lends of it.
void pbStringInsert(Ref<PbString>* dest, int64_t idx, PbString* src);
void pbStringInsertLeading(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t count);
void pbStringInsertTrailing(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t count);
void pbStringInsertInner(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t offset, int64_t count);
void pbStringInsertOuter(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t offset, int64_t count);
void pbStringInsertChars(Ref<PbString>* dest, int64_t idx, const uint32_t* chs, int64_t chsLength);
void pbStringInsertChar(Ref<PbString>* dest, int64_t idx, uint32_t ch);
void pbStringInsertCharRun(Ref<PbString>* dest, int64_t idx, uint32_t ch, int64_t count);
void pbStringInsertCstr(Ref<PbString>* dest, int64_t idx, const char* text, int64_t length);
void pbStringInsertWcstr(Ref<PbString>* dest, int64_t idx, const wchar_t* text, int64_t length);
void pbStringInsertObj(Ref<PbString>* dest, int64_t idx, PbObj* obj);
void pbStringInsertFormat(Ref<PbString>* dest, int64_t idx, PbString* format, ...);
void pbStringInsertFormatArgList(Ref<PbString>* dest, int64_t idx, PbString* format, va_list args);
void pbStringInsertFormatCstr(Ref<PbString>* dest, int64_t idx, const char* format, int64_t length, ...);
void pbStringInsertFormatCstrArgList(Ref<PbString>* dest, int64_t idx, const char* format, int64_t length,
                                     va_list args);
void pbStringInsertFormatWcstr(Ref<PbString>* dest, int64_t idx, const wchar_t* format, int64_t length, ...);
void pbStringInsertFormatWcstrArgList(Ref<PbString>* dest, int64_t idx, const wchar_t* format, int64_t length,
                                      va_list args);

void pbStringPrepend(Ref<PbString>* dest, PbString* src);
void pbStringPrependLeading(Ref<PbString>* dest, PbString* src, int64_t count);
void pbStringPrependTrailing(Ref<PbString>* dest, PbString* src, int64_t count);
void pbStringPrependInner(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count);
void pbStringPrependOuter(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count);
void pbStringPrependChars(Ref<PbString>* dest, const uint32_t* chs, int64_t chsLength);
void pbStringPrependChar(Ref<PbString>* dest, uint32_t ch);
void pbStringPrependCharRun(Ref<PbString>* dest, uint32_t ch, int64_t count);
void pbStringPrependCstr(Ref<PbString>* dest, const char* text, int64_t length);
void pbStringPrependWcstr(Ref<PbString>* dest, const wchar_t* text, int64_t length);
void pbStringPrependObj(Ref<PbString>* dest, PbObj* obj);
void pbStringPrependFormat(Ref<PbString>* dest, PbString* format, ...);
void pbStringPrependFormatArgList(Ref<PbString>* dest, PbString* format, va_list args);
void pbStringPrependFormatCstr(Ref<PbString>* dest, const char* format, int64_t length, ...);
void pbStringPrependFormatCstrArgList(Ref<PbString>* dest, const char* format, int64_t length, va_list args);
void pbStringPrependFormatWcstr(Ref<PbString>* dest, const wchar_t* format, int64_t length, ...);
void pbStringPrependFormatWcstrArgList(Ref<PbString>* dest, const wchar_t* format, int64_t length, va_list args);

void pbStringAppend(Ref<PbString>* dest, PbString* src);
void pbStringAppendLeading(Ref<PbString>* dest, PbString* src, int64_t count);
void pbStringAppendTrailing(Ref<PbString>* dest, PbString* src, int64_t count);
void pbStringAppendInner(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count);
void pbStringAppendOuter(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count);
void pbStringAppendChars(Ref<PbString>* dest, const uint32_t* chs, int64_t chsLength);
void pbStringAppendChar(Ref<PbString>* dest, uint32_t ch);
void pbStringAppendCharRun(Ref<PbString>* dest, uint32_t ch, int64_t count);
void pbStringAppendCstr(Ref<PbString>* dest, const char* text, int64_t length);
void pbStringAppendWcstr(Ref<PbString>* dest, const wchar_t* text, int64_t length);
void pbStringAppendObj(Ref<PbString>* dest, PbObj* obj);
void pbStringAppendFormat(Ref<PbString>* dest, PbString* format, ...);
void pbStringAppendFormatArgList(Ref<PbString>* dest, PbString* format, va_list args);
void pbStringAppendFormatCstr(Ref<PbString>* dest, const char* format, int64_t length, ...);
void pbStringAppendFormatCstrArgList(Ref<PbString>* dest, const char* format, int64_t length, va_list args);
void pbStringAppendFormatWcstr(Ref<PbString>* dest, const wchar_t* format, int64_t length, ...);
void pbStringAppendFormatWcstrArgList(Ref<PbString>* dest, const wchar_t* format, int64_t length, va_list args);

// These add src at one end, and put the delimiter between the two texts unless the destination was empty. In the names,
// Source and Delimiter say which of the two has the other form; without either, both have it.
void pbStringDelimitedAppend(Ref<PbString>* dest, PbString* src, PbString* delimiter);
void pbStringDelimitedAppendCstr(Ref<PbString>* dest, const char* src, int64_t srcLength, const char* delimiter,
                                 int64_t delimiterLength);
void pbStringDelimitedAppendCstrSource(Ref<PbString>* dest, const char* src, int64_t srcLength, PbString* delimiter);
void pbStringDelimitedAppendCstrDelimiter(Ref<PbString>* dest, PbString* src, const char* delimiter,
                                          int64_t delimiterLength);
void pbStringDelimitedAppendWcstr(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength, const wchar_t* delimiter,
                                  int64_t delimiterLength);
void pbStringDelimitedAppendWcstrSource(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength,
                                        PbString* delimiter);
void pbStringDelimitedAppendWcstrDelimiter(Ref<PbString>* dest, PbString* src, const wchar_t* delimiter,
                                           int64_t delimiterLength);
void pbStringDelimitedAppendCharDelimiter(Ref<PbString>* dest, PbString* src, uint32_t delimiter);
void pbStringDelimitedAppendCharsDelimiter(Ref<PbString>* dest, PbString* src, const uint32_t* delimiter,
                                           int64_t delimiterLength);
void pbStringDelimitedPrepend(Ref<PbString>* dest, PbString* src, PbString* delimiter);
void pbStringDelimitedPrependCstr(Ref<PbString>* dest, const char* src, int64_t srcLength, const char* delimiter,
                                  int64_t delimiterLength);
void pbStringDelimitedPrependCstrSource(Ref<PbString>* dest, const char* src, int64_t srcLength, PbString* delimiter);
void pbStringDelimitedPrependCstrDelimiter(Ref<PbString>* dest, PbString* src, const char* delimiter,
                                           int64_t delimiterLength);
void pbStringDelimitedPrependWcstr(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength, const wchar_t* delimiter,
                                   int64_t delimiterLength);
void pbStringDelimitedPrependWcstrSource(Ref<PbString>* dest, const wchar_t* src, int64_t srcLength,
                                         PbString* delimiter);
void pbStringDelimitedPrependWcstrDelimiter(Ref<PbString>* dest, PbString* src, const wchar_t* delimiter,
                                            int64_t delimiterLength);
void pbStringDelimitedPrependCharDelimiter(Ref<PbString>* dest, PbString* src, uint32_t delimiter);
void pbStringDelimitedPrependCharsDelimiter(Ref<PbString>* dest, PbString* src, const uint32_t* delimiter,
                                            int64_t delimiterLength);

// Replaces the code point at idx. An idx of -1 prepends, and one that equals the length appends.
void pbStringSetCharAt(Ref<PbString>* pbs, int64_t idx, uint32_t ch);

// DelInner removes the range. DelOuter keeps the range and removes the rest.
void pbStringDelLeading(Ref<PbString>* pbs, int64_t count);
void pbStringDelTrailing(Ref<PbString>* pbs, int64_t count);
void pbStringDelInner(Ref<PbString>* pbs, int64_t offset, int64_t count);
void pbStringDelOuter(Ref<PbString>* pbs, int64_t offset, int64_t count);
void pbStringClear(Ref<PbString>* pbs);

// Joins each pair of UTF-16 surrogates into one code point, and drops surrogates that stand alone.
void pbStringSanitize(Ref<PbString>* pbs);

// These remove all that Unicode calls white space from both ends, or from one.
void pbStringTrim(Ref<PbString>* pbs);
void pbStringTrimLeading(Ref<PbString>* pbs);
void pbStringTrimTrailing(Ref<PbString>* pbs);

// These follow Unicode's mappings, so the length may change: "ß" in upper case is "SS". An nf that is not one of
// PB_UNICODE_NORMAL_FORM_* ends the process.
void pbStringToUpper(Ref<PbString>* pbs);
void pbStringToLower(Ref<PbString>* pbs);
void pbStringToCaseFold(Ref<PbString>* pbs);
void pbStringNormalize(Ref<PbString>* pbs, int64_t nf);

int pbStringEqualsChars(PbString* pbs, const uint32_t* chs, int64_t chsLen);
int pbStringEqualsChar(PbString* pbs, uint32_t ch);
int pbStringEqualsCstr(PbString* pbs, const char* text, int64_t length);
int pbStringEqualsWcstr(PbString* pbs, const wchar_t* text, int64_t length);

// These ignore case: they compare the texts as they would be after pbStringToCaseFold.
int64_t pbStringCompareCaseFold(PbString* a, PbString* b);
int pbStringEqualsCaseFold(PbString* a, PbString* b);
int pbStringEqualsCaseFoldCstr(PbString* pbs, const char* text, int64_t length);
int pbStringEqualsCaseFoldWcstr(PbString* pbs, const wchar_t* text, int64_t length);
int pbStringEqualsCharsCaseFold(PbString* pbs, const uint32_t* chs, int64_t chsLength);
int pbStringEqualsCharCaseFold(PbString* pbs, uint32_t ch);

// Whether the string is empty or has nothing but white space.
int pbStringIsBlank(PbString* pbs);

// Every string begins and ends with the empty text.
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

// These return the index of the first match that begins at or after the offset, or -1. The offset may be anything from
// 0 to the length. Searching for an empty text ends the process.
int64_t pbStringFind(PbString* pbs, int64_t offset, PbString* sub);
int64_t pbStringFindChars(PbString* pbs, int64_t offset, const uint32_t* sub, int64_t subLength);
int64_t pbStringFindChar(PbString* pbs, int64_t offset, uint32_t ch);
int64_t pbStringFindCstr(PbString* pbs, int64_t offset, const char* text, int64_t length);
int64_t pbStringFindWcstr(PbString* pbs, int64_t offset, const wchar_t* text, int64_t length);

// These return the index of the last match that begins at or before the offset, or -1. An offset of -1 searches from
// the end. FindCharFromRight differs from the others: its match lies before the offset, never at it.
int64_t pbStringFindFromRight(PbString* pbs, int64_t offset, PbString* sub);
int64_t pbStringFindCharsFromRight(PbString* pbs, int64_t offset, const uint32_t* sub, int64_t subLength);
int64_t pbStringFindCharFromRight(PbString* pbs, int64_t offset, uint32_t ch);
int64_t pbStringFindFromRightCstr(PbString* pbs, int64_t offset, const char* text, int64_t length);
int64_t pbStringFindFromRightWcstr(PbString* pbs, int64_t offset, const wchar_t* text, int64_t length);

// These return the parts between the separators as a vector of strings, empty parts included, so there is always at
// least one. The last of maxParts parts holds all the rest; -1 sets no limit. An empty separator, and a maxParts that
// is neither positive nor -1, end the process.
New<PbVector> pbStringSplit(PbString* pbs, PbString* sep, int64_t maxParts);
New<PbVector> pbStringSplitChars(PbString* pbs, const uint32_t* sep, int64_t sepLength, int64_t maxParts);
New<PbVector> pbStringSplitChar(PbString* pbs, uint32_t sep, int64_t maxParts);
New<PbVector> pbStringSplitCstr(PbString* pbs, const char* text, int64_t length, int64_t maxParts);
New<PbVector> pbStringSplitWcstr(PbString* pbs, const wchar_t* text, int64_t length, int64_t maxParts);

// Splits at runs of white space, and ignores white space at both ends. A blank string gives one empty part.
New<PbVector> pbStringSplitWhitespace(PbString* pbs, int64_t maxParts);

// These return a new block, which the caller frees with pbMemFree, or null for an empty string without addNul. Unless
// length is null, it receives the number of elements, the NUL included. ToAscii writes "?" for what is not ASCII.
char* pbStringConvertToAscii(PbString* pbs, int addNul, int64_t* length);
char* pbStringConvertToCstr(PbString* pbs, int addNul, int64_t* length);
char* pbStringConvertToUtf8(PbString* pbs, int addNul, int64_t* length);
wchar_t* pbStringConvertToWcstr(PbString* pbs, int addNul, int64_t* length);

// These read a value that begins at the offset, looking at no more than maxChars code points (-1: all the rest). They
// return whether there was one, and count receives the number of code points read. value and count may be null. The
// syntax is that of pbFormatTryDecodeInt and its kin.
int pbStringScanBool(PbString* pbs, int64_t offset, int64_t maxChars, int allowNumbers, int* value, int64_t* count);
int pbStringScanInt(PbString* pbs, int64_t offset, int64_t maxChars, int64_t base, int64_t* value, int64_t* count);
int pbStringScanReal(PbString* pbs, int64_t offset, int64_t maxChars, int64_t base, double* value, int64_t* count);
}

// For a variadic function: runs a statement in which the va_list "args" holds the arguments after the parameter "last".
#define PB_WITH_ARGS(last, ...) \
    do {                        \
        va_list args;           \
        va_start(args, last);   \
        __VA_ARGS__;            \
        va_end(args);           \
    } while (false)

namespace pb {
// The code points, lent as by pbStringBacking.
inline std::span<const uint32_t> chars(PbString* pbs) { return {pbStringBacking(pbs), size_t(pbStringLength(pbs))}; }

// Conversions from and to C++ texts in UTF-8.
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
