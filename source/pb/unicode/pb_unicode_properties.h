// What the Unicode Character Database 16.0 says of a code point. These functions need no start-up, and any thread may
// call them; loops over whole strings use the inline form in pb_unicode_lookup.h. A code point above 0x10FFFF ends the
// process.
#pragma once
#include <cstdint>

extern "C" {
int64_t pbUnicodeGenc(uint32_t ch);    // the general category, PB_UNICODE_GENC_
int64_t pbUnicodeScript(uint32_t ch);  // PB_UNICODE_SCRIPT_
int64_t pbUnicodeCccv(uint32_t ch);    // the canonical combining class, PB_UNICODE_CCCV_

int64_t pbUnicodeDecimalDigitValue(uint32_t ch);  // these return -1 for what is no digit
int64_t pbUnicodeHexadecimalDigitValue(uint32_t ch);

// Up to base 10 the digits of all scripts count, up to 16 those of ASCII and their fullwidth forms, and above that only
// ASCII. A base outside 2 to 36 ends the process.
int64_t pbUnicodeBaseNDigitValue(uint32_t ch, int64_t base);

int pbUnicodeIsWhiteSpace(uint32_t ch);
int pbUnicodeIsNlf(uint32_t ch);  // a newline

// Whether the code point has this general category, or one of this class of categories.
int pbUnicodeIsLetter(uint32_t ch);
int pbUnicodeIsLetterUppercase(uint32_t ch);
int pbUnicodeIsLetterLowercase(uint32_t ch);
int pbUnicodeIsLetterTitlecase(uint32_t ch);
int pbUnicodeIsLetterModifier(uint32_t ch);
int pbUnicodeIsLetterOther(uint32_t ch);
int pbUnicodeIsMark(uint32_t ch);
int pbUnicodeIsMarkNonspacing(uint32_t ch);
int pbUnicodeIsMarkSpacingCombining(uint32_t ch);
int pbUnicodeIsMarkEnclosing(uint32_t ch);
int pbUnicodeIsNumber(uint32_t ch);
int pbUnicodeIsNumberDecimalDigit(uint32_t ch);
int pbUnicodeIsNumberLetter(uint32_t ch);
int pbUnicodeIsNumberOther(uint32_t ch);
int pbUnicodeIsPunctuation(uint32_t ch);
int pbUnicodeIsPunctuationConnector(uint32_t ch);
int pbUnicodeIsPunctuationDash(uint32_t ch);
int pbUnicodeIsPunctuationOpen(uint32_t ch);
int pbUnicodeIsPunctuationClose(uint32_t ch);
int pbUnicodeIsPunctuationInitialQuote(uint32_t ch);
int pbUnicodeIsPunctuationFinalQuote(uint32_t ch);
int pbUnicodeIsPunctuationOther(uint32_t ch);
int pbUnicodeIsSymbol(uint32_t ch);
int pbUnicodeIsSymbolMath(uint32_t ch);
int pbUnicodeIsSymbolCurrency(uint32_t ch);
int pbUnicodeIsSymbolModifier(uint32_t ch);
int pbUnicodeIsSymbolOther(uint32_t ch);
int pbUnicodeIsSeparator(uint32_t ch);
int pbUnicodeIsSeparatorSpace(uint32_t ch);
int pbUnicodeIsSeparatorLine(uint32_t ch);
int pbUnicodeIsSeparatorParagraph(uint32_t ch);
int pbUnicodeIsOther(uint32_t ch);
int pbUnicodeIsOtherControl(uint32_t ch);
int pbUnicodeIsOtherFormat(uint32_t ch);
int pbUnicodeIsOtherSurrogate(uint32_t ch);
int pbUnicodeIsOtherPrivateUse(uint32_t ch);
int pbUnicodeIsOtherNotAssigned(uint32_t ch);

// Whether it has this combining class. FixedPos is the whole range from FixedPosStart to FixedPosEnd.
int pbUnicodeHasCccvSpacing(uint32_t ch);
int pbUnicodeHasCccvOverlays(uint32_t ch);
int pbUnicodeHasCccvNuktas(uint32_t ch);
int pbUnicodeHasCccvHiragana(uint32_t ch);
int pbUnicodeHasCccvViramas(uint32_t ch);
int pbUnicodeHasCccvFixedPosStart(uint32_t ch);
int pbUnicodeHasCccvFixedPosEnd(uint32_t ch);
int pbUnicodeHasCccvFixedPos(uint32_t ch);
int pbUnicodeHasCccvBelowLeftAttached(uint32_t ch);
int pbUnicodeHasCccvBelowAttached(uint32_t ch);
int pbUnicodeHasCccvBelowRightAttached(uint32_t ch);
int pbUnicodeHasCccvLeftAttached(uint32_t ch);
int pbUnicodeHasCccvRightAttached(uint32_t ch);
int pbUnicodeHasCccvAboveLeftAttached(uint32_t ch);
int pbUnicodeHasCccvAboveAttached(uint32_t ch);
int pbUnicodeHasCccvAboveRightAttached(uint32_t ch);
int pbUnicodeHasCccvBelowLeft(uint32_t ch);
int pbUnicodeHasCccvBelow(uint32_t ch);
int pbUnicodeHasCccvBelowRight(uint32_t ch);
int pbUnicodeHasCccvLeft(uint32_t ch);
int pbUnicodeHasCccvRight(uint32_t ch);
int pbUnicodeHasCccvAaboveLeft(uint32_t ch);  // callers know it by this spelling
int pbUnicodeHasCccvAbove(uint32_t ch);
int pbUnicodeHasCccvAboveRight(uint32_t ch);
int pbUnicodeHasCccvDoubleBelow(uint32_t ch);
int pbUnicodeHasCccvDoubleAbove(uint32_t ch);
int pbUnicodeHasCccvBelowIota(uint32_t ch);
}
