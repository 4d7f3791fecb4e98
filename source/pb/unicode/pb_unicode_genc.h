// The general categories of code points, and their names. Any thread may call. A number that is no category ends the
// process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_UNICODE_GENC_OTHER_NOT_ASSIGNED,
    PB_UNICODE_GENC_LETTER_UPPERCASE,
    PB_UNICODE_GENC_LETTER_LOWERCASE,
    PB_UNICODE_GENC_LETTER_TITLECASE,
    PB_UNICODE_GENC_LETTER_MODIFIER,
    PB_UNICODE_GENC_LETTER_OTHER,
    PB_UNICODE_GENC_MARK_NONSPACING,
    PB_UNICODE_GENC_MARK_SPACING_COMBINING,
    PB_UNICODE_GENC_MARK_ENCLOSING,
    PB_UNICODE_GENC_NUMBER_DECIMAL_DIGIT,
    PB_UNICODE_GENC_NUMBER_LETTER,
    PB_UNICODE_GENC_NUMBER_OTHER,
    PB_UNICODE_GENC_PUNCTUATION_CONNECTOR,
    PB_UNICODE_GENC_PUNCTUATION_DASH,
    PB_UNICODE_GENC_PUNCTUATION_OPEN,
    PB_UNICODE_GENC_PUNCTUATION_CLOSE,
    PB_UNICODE_GENC_PUNCTUATION_INITIAL_QUOTE,
    PB_UNICODE_GENC_PUNCTUATION_FINAL_QUOTE,
    PB_UNICODE_GENC_PUNCTUATION_OTHER,
    PB_UNICODE_GENC_SYMBOL_MATH,
    PB_UNICODE_GENC_SYMBOL_CURRENCY,
    PB_UNICODE_GENC_SYMBOL_MODIFIER,
    PB_UNICODE_GENC_SYMBOL_OTHER,
    PB_UNICODE_GENC_SEPARATOR_SPACE,
    PB_UNICODE_GENC_SEPARATOR_LINE,
    PB_UNICODE_GENC_SEPARATOR_PARAGRAPH,
    PB_UNICODE_GENC_OTHER_CONTROL,
    PB_UNICODE_GENC_OTHER_FORMAT,
    PB_UNICODE_GENC_OTHER_SURROGATE,
    PB_UNICODE_GENC_OTHER_PRIVATE_USE,
};

constexpr bool PB_UNICODE_GENC_OK(int64_t genc) { return genc >= 0 && genc <= PB_UNICODE_GENC_OTHER_PRIVATE_USE; }

extern "C" {
// The two letters of the database ("Lu"), English words, and the name of the constant.
New<PbString> pbUnicodeGencAbbreviation(int64_t genc);
New<PbString> pbUnicodeGencDescription(int64_t genc);
New<PbString> pbUnicodeGencSymName(int64_t genc);

// These return -1 for an unknown abbreviation. The second ignores case.
int64_t pbUnicodeGencFromAbbreviation(PbString* abbrev);
int64_t pbUnicodeGencFromAbbreviationCaseFold(PbString* abbrev);

void pb___UnicodeGencStartup();
void pb___UnicodeGencShutdown();
}
