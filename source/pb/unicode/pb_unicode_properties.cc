/*
 * Each question about a code point ends in a lookup from pb::unicode, behind a range check that
 * keeps invalid values away from it. The functions that return a value, and those for white space,
 * newlines and digits, do both steps themselves. The category tests go through pbUnicodeGenc and
 * the combining class tests through pbUnicodeCccv, so they inherit the check and differ only in
 * the constant they compare with. Nothing is stored between calls, so their order does not matter.
 */
#include "pb/unicode/pb_unicode_properties.h"
#include "pb/base/text/pb_string.h"
#include "pb/unicode/pb_unicode_cccv.h"
#include "pb/unicode/pb_unicode_lookup.h"

int64_t pbUnicodeGenc(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::category(ch);
}

int64_t pbUnicodeScript(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::script(ch);
}

// Normalisation sorts marks by this number: U+0301, the acute accent, has 230, while a base letter
// such as "A" has 0.
int64_t pbUnicodeCccv(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::combiningClass(ch);
}

// Digits of other scripts count, too: U+0665, the Arabic-Indic five, gives 5.
int64_t pbUnicodeDecimalDigitValue(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::decimalDigit(ch);
}

int64_t pbUnicodeHexadecimalDigitValue(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::hexadecimalDigit(ch);
}

int pbUnicodeIsWhiteSpace(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::isWhiteSpace(ch);
}

// Judges one code point by itself. A caller that counts lines must therefore treat CR followed by
// LF as one newline on its own.
int pbUnicodeIsNlf(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::isNewline(ch);
}

int64_t pbUnicodeBaseNDigitValue(uint32_t ch, int64_t base) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    // Ten digits and the 26 letters of ASCII make 36 symbols, which is why no larger base can be
    // written.
    PB_CHECK( base >= 2 && base <= 36 );
    return pb::unicode::digitInBase(ch, base);
}

// The categories of one class, such as all letters, have consecutive numbers.
static bool isInCategories(uint32_t ch, int64_t first, int64_t last) {
    int64_t genc = pbUnicodeGenc(ch);
    // Both ends belong to the range, so callers pass the first and the last category of a class.
    return genc >= first && genc <= last;
}

// Relies on the other letter categories being numbered between these two; renumbering the
// constants would change the answer without any error.
int pbUnicodeIsLetter(uint32_t ch) {
    return isInCategories(ch, PB_UNICODE_GENC_LETTER_UPPERCASE, PB_UNICODE_GENC_LETTER_OTHER);
}

int pbUnicodeIsLetterUppercase(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_LETTER_UPPERCASE; }

int pbUnicodeIsLetterLowercase(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_LETTER_LOWERCASE; }

// A code point has exactly one category. U+01C5, a capital D with a small z with caron, is
// titlecase, so the uppercase and lowercase tests both fail for it.
int pbUnicodeIsLetterTitlecase(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_LETTER_TITLECASE; }

int pbUnicodeIsLetterModifier(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_LETTER_MODIFIER; }

// Letters without case end up here, such as the Hebrew alef, U+05D0.
int pbUnicodeIsLetterOther(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_LETTER_OTHER; }

int pbUnicodeIsMark(uint32_t ch) {
    return isInCategories(ch, PB_UNICODE_GENC_MARK_NONSPACING, PB_UNICODE_GENC_MARK_ENCLOSING);
}

int pbUnicodeIsMarkNonspacing(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_MARK_NONSPACING; }

int pbUnicodeIsMarkSpacingCombining(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_MARK_SPACING_COMBINING; }

int pbUnicodeIsMarkEnclosing(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_MARK_ENCLOSING; }

// Wider than the decimal digits: the Roman numeral U+2167 and the fraction U+00BD are numbers, but
// pbUnicodeDecimalDigitValue gives -1 for them.
int pbUnicodeIsNumber(uint32_t ch) {
    return isInCategories(ch, PB_UNICODE_GENC_NUMBER_DECIMAL_DIGIT, PB_UNICODE_GENC_NUMBER_OTHER);
}

int pbUnicodeIsNumberDecimalDigit(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_NUMBER_DECIMAL_DIGIT; }

int pbUnicodeIsNumberLetter(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_NUMBER_LETTER; }

int pbUnicodeIsNumberOther(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_NUMBER_OTHER; }

// Narrower than ispunct in C: "$" and "+" are symbols in Unicode, so they fail here and pass
// pbUnicodeIsSymbol.
int pbUnicodeIsPunctuation(uint32_t ch) {
    return isInCategories(ch, PB_UNICODE_GENC_PUNCTUATION_CONNECTOR, PB_UNICODE_GENC_PUNCTUATION_OTHER);
}

int pbUnicodeIsPunctuationConnector(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_CONNECTOR; }

int pbUnicodeIsPunctuationDash(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_DASH; }

int pbUnicodeIsPunctuationOpen(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_OPEN; }

int pbUnicodeIsPunctuationClose(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_CLOSE; }

// True for U+00AB, whose partner U+00BB is a final quote. The plain ASCII quotation mark is
// neither; its category is "other punctuation".
int pbUnicodeIsPunctuationInitialQuote(uint32_t ch) {
    return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_INITIAL_QUOTE;
}

int pbUnicodeIsPunctuationFinalQuote(uint32_t ch) {
    return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_FINAL_QUOTE;
}

int pbUnicodeIsPunctuationOther(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_PUNCTUATION_OTHER; }

int pbUnicodeIsSymbol(uint32_t ch) {
    return isInCategories(ch, PB_UNICODE_GENC_SYMBOL_MATH, PB_UNICODE_GENC_SYMBOL_OTHER);
}

int pbUnicodeIsSymbolMath(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SYMBOL_MATH; }

int pbUnicodeIsSymbolCurrency(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SYMBOL_CURRENCY; }

int pbUnicodeIsSymbolModifier(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SYMBOL_MODIFIER; }

int pbUnicodeIsSymbolOther(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SYMBOL_OTHER; }

// Not the same as white space: tab and line feed are control characters, so they fail here
// although pbUnicodeIsWhiteSpace accepts them.
int pbUnicodeIsSeparator(uint32_t ch) {
    return isInCategories(ch, PB_UNICODE_GENC_SEPARATOR_SPACE, PB_UNICODE_GENC_SEPARATOR_PARAGRAPH);
}

int pbUnicodeIsSeparatorSpace(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SEPARATOR_SPACE; }

int pbUnicodeIsSeparatorLine(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SEPARATOR_LINE; }

int pbUnicodeIsSeparatorParagraph(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_SEPARATOR_PARAGRAPH; }

int pbUnicodeIsOther(uint32_t ch) {
    // Unassigned gets its own test, so its number need not follow the control category. The second
    // comparison has no upper end: a category numbered after the "other" ones would be counted
    // among them.
    return pbUnicodeIsOtherNotAssigned(ch) || pbUnicodeGenc(ch) >= PB_UNICODE_GENC_OTHER_CONTROL;
}

int pbUnicodeIsOtherControl(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_OTHER_CONTROL; }

int pbUnicodeIsOtherFormat(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_OTHER_FORMAT; }

// Surrogates, 0xD800 to 0xDFFF, pass the range check, so this can be asked of them without ending
// the process.
int pbUnicodeIsOtherSurrogate(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_OTHER_SURROGATE; }

int pbUnicodeIsOtherPrivateUse(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_OTHER_PRIVATE_USE; }

// Includes the noncharacters, such as U+FFFF, which will never be assigned.
int pbUnicodeIsOtherNotAssigned(uint32_t ch) { return pbUnicodeGenc(ch) == PB_UNICODE_GENC_OTHER_NOT_ASSIGNED; }

// The combining class does not follow from the category: U+20DD, the enclosing circle, is a mark
// and yet has class 0. A class test therefore cannot replace pbUnicodeIsMark.
int pbUnicodeHasCccvSpacing(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_SPACING; }

int pbUnicodeHasCccvOverlays(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_OVERLAYS; }

int pbUnicodeHasCccvNuktas(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_NUKTAS; }

int pbUnicodeHasCccvHiragana(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_HIRAGANA; }

int pbUnicodeHasCccvViramas(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_VIRAMAS; }

// This and the next test match only the two end values; for the classes between them use
// pbUnicodeHasCccvFixedPos.
int pbUnicodeHasCccvFixedPosStart(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_FIXED_POS_START; }

int pbUnicodeHasCccvFixedPosEnd(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_FIXED_POS_END; }

int pbUnicodeHasCccvBelowLeftAttached(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW_LEFT_ATTACHED; }

// Attached marks have classes of their own: the cedilla U+0327 has 202 and matches here, the dot
// below U+0323 has 220 and matches pbUnicodeHasCccvBelow instead.
int pbUnicodeHasCccvBelowAttached(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW_ATTACHED; }

int pbUnicodeHasCccvBelowRightAttached(uint32_t ch) {
    return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW_RIGHT_ATTACHED;
}

int pbUnicodeHasCccvLeftAttached(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_LEFT_ATTACHED; }

int pbUnicodeHasCccvRightAttached(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_RIGHT_ATTACHED; }

int pbUnicodeHasCccvAboveLeftAttached(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_ABOVE_LEFT_ATTACHED; }

int pbUnicodeHasCccvAboveAttached(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_ABOVE_ATTACHED; }

int pbUnicodeHasCccvAboveRightAttached(uint32_t ch) {
    return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_ABOVE_RIGHT_ATTACHED;
}

int pbUnicodeHasCccvBelowLeft(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW_LEFT; }

int pbUnicodeHasCccvBelow(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW; }

int pbUnicodeHasCccvBelowRight(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW_RIGHT; }

int pbUnicodeHasCccvLeft(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_LEFT; }

int pbUnicodeHasCccvRight(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_RIGHT; }

int pbUnicodeHasCccvAaboveLeft(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_ABOVE_LEFT; }

int pbUnicodeHasCccvAbove(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_ABOVE; }

int pbUnicodeHasCccvAboveRight(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_ABOVE_RIGHT; }

// The double classes are for marks that span two base characters, such as U+035C below and U+0361
// above.
int pbUnicodeHasCccvDoubleBelow(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_DOUBLE_BELOW; }

int pbUnicodeHasCccvDoubleAbove(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_DOUBLE_ABOVE; }

int pbUnicodeHasCccvBelowIota(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_BELOW_IOTA; }

int pbUnicodeHasCccvFixedPos(uint32_t ch) {
    int64_t cccv = pbUnicodeCccv(ch);
    // Both ends are included. The Hebrew point U+05B4 has class 14, so it passes here while the
    // tests for the start and the end both fail.
    return cccv >= PB_UNICODE_CCCV_FIXED_POS_START && cccv <= PB_UNICODE_CCCV_FIXED_POS_END;
}
