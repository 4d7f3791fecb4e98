#include "pb/unicode/pb_unicode_properties.h"
#include "pb/base/text/pb_string.h"
#include "pb/unicode/pb_unicode_cccv.h"
#include "pb/unicode/pb_unicode_lookup.h"

#define PROPERTY(Result, function, lookup) \
    Result function(uint32_t ch) {         \
        PB_CHECK( PB_CHAR_OK( ch ) );      \
        return pb::unicode::lookup(ch);    \
    }
PROPERTY(int64_t, pbUnicodeGenc, category)
PROPERTY(int64_t, pbUnicodeScript, script)
PROPERTY(int64_t, pbUnicodeCccv, combiningClass)
PROPERTY(int64_t, pbUnicodeDecimalDigitValue, decimalDigit)
PROPERTY(int64_t, pbUnicodeHexadecimalDigitValue, hexadecimalDigit)
PROPERTY(int, pbUnicodeIsWhiteSpace, isWhiteSpace)
PROPERTY(int, pbUnicodeIsNlf, isNewline)

int64_t pbUnicodeBaseNDigitValue(uint32_t ch, int64_t base) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    PB_CHECK( base >= 2 && base <= 36 );
    return pb::unicode::digitInBase(ch, base);
}

#define IN_CATEGORIES(Name, first, last)                                          \
    int pbUnicodeIs##Name(uint32_t ch) {                                          \
        int64_t genc = pbUnicodeGenc(ch);                                         \
        return genc >= PB_UNICODE_GENC_##first && genc <= PB_UNICODE_GENC_##last; \
    }
#define IN_CATEGORY(Name, genc) IN_CATEGORIES(Name, genc, genc)
IN_CATEGORIES(Letter, LETTER_UPPERCASE, LETTER_OTHER)
IN_CATEGORY(LetterUppercase, LETTER_UPPERCASE)
IN_CATEGORY(LetterLowercase, LETTER_LOWERCASE)
IN_CATEGORY(LetterTitlecase, LETTER_TITLECASE)
IN_CATEGORY(LetterModifier, LETTER_MODIFIER)
IN_CATEGORY(LetterOther, LETTER_OTHER)
IN_CATEGORIES(Mark, MARK_NONSPACING, MARK_ENCLOSING)
IN_CATEGORY(MarkNonspacing, MARK_NONSPACING)
IN_CATEGORY(MarkSpacingCombining, MARK_SPACING_COMBINING)
IN_CATEGORY(MarkEnclosing, MARK_ENCLOSING)
IN_CATEGORIES(Number, NUMBER_DECIMAL_DIGIT, NUMBER_OTHER)
IN_CATEGORY(NumberDecimalDigit, NUMBER_DECIMAL_DIGIT)
IN_CATEGORY(NumberLetter, NUMBER_LETTER)
IN_CATEGORY(NumberOther, NUMBER_OTHER)
IN_CATEGORIES(Punctuation, PUNCTUATION_CONNECTOR, PUNCTUATION_OTHER)
IN_CATEGORY(PunctuationConnector, PUNCTUATION_CONNECTOR)
IN_CATEGORY(PunctuationDash, PUNCTUATION_DASH)
IN_CATEGORY(PunctuationOpen, PUNCTUATION_OPEN)
IN_CATEGORY(PunctuationClose, PUNCTUATION_CLOSE)
IN_CATEGORY(PunctuationInitialQuote, PUNCTUATION_INITIAL_QUOTE)
IN_CATEGORY(PunctuationFinalQuote, PUNCTUATION_FINAL_QUOTE)
IN_CATEGORY(PunctuationOther, PUNCTUATION_OTHER)
IN_CATEGORIES(Symbol, SYMBOL_MATH, SYMBOL_OTHER)
IN_CATEGORY(SymbolMath, SYMBOL_MATH)
IN_CATEGORY(SymbolCurrency, SYMBOL_CURRENCY)
IN_CATEGORY(SymbolModifier, SYMBOL_MODIFIER)
IN_CATEGORY(SymbolOther, SYMBOL_OTHER)
IN_CATEGORIES(Separator, SEPARATOR_SPACE, SEPARATOR_PARAGRAPH)
IN_CATEGORY(SeparatorSpace, SEPARATOR_SPACE)
IN_CATEGORY(SeparatorLine, SEPARATOR_LINE)
IN_CATEGORY(SeparatorParagraph, SEPARATOR_PARAGRAPH)

int pbUnicodeIsOther(uint32_t ch) {
    return pbUnicodeIsOtherNotAssigned(ch) || pbUnicodeGenc(ch) >= PB_UNICODE_GENC_OTHER_CONTROL;
}
IN_CATEGORY(OtherControl, OTHER_CONTROL)
IN_CATEGORY(OtherFormat, OTHER_FORMAT)
IN_CATEGORY(OtherSurrogate, OTHER_SURROGATE)
IN_CATEGORY(OtherPrivateUse, OTHER_PRIVATE_USE)
IN_CATEGORY(OtherNotAssigned, OTHER_NOT_ASSIGNED)

#define HAS_CLASS(Name, value) \
    int pbUnicodeHasCccv##Name(uint32_t ch) { return pbUnicodeCccv(ch) == PB_UNICODE_CCCV_##value; }
HAS_CLASS(Spacing, SPACING)
HAS_CLASS(Overlays, OVERLAYS)
HAS_CLASS(Nuktas, NUKTAS)
HAS_CLASS(Hiragana, HIRAGANA)
HAS_CLASS(Viramas, VIRAMAS)
HAS_CLASS(FixedPosStart, FIXED_POS_START)
HAS_CLASS(FixedPosEnd, FIXED_POS_END)
HAS_CLASS(BelowLeftAttached, BELOW_LEFT_ATTACHED)
HAS_CLASS(BelowAttached, BELOW_ATTACHED)
HAS_CLASS(BelowRightAttached, BELOW_RIGHT_ATTACHED)
HAS_CLASS(LeftAttached, LEFT_ATTACHED)
HAS_CLASS(RightAttached, RIGHT_ATTACHED)
HAS_CLASS(AboveLeftAttached, ABOVE_LEFT_ATTACHED)
HAS_CLASS(AboveAttached, ABOVE_ATTACHED)
HAS_CLASS(AboveRightAttached, ABOVE_RIGHT_ATTACHED)
HAS_CLASS(BelowLeft, BELOW_LEFT)
HAS_CLASS(Below, BELOW)
HAS_CLASS(BelowRight, BELOW_RIGHT)
HAS_CLASS(Left, LEFT)
HAS_CLASS(Right, RIGHT)
HAS_CLASS(AaboveLeft, ABOVE_LEFT)
HAS_CLASS(Above, ABOVE)
HAS_CLASS(AboveRight, ABOVE_RIGHT)
HAS_CLASS(DoubleBelow, DOUBLE_BELOW)
HAS_CLASS(DoubleAbove, DOUBLE_ABOVE)
HAS_CLASS(BelowIota, BELOW_IOTA)

int pbUnicodeHasCccvFixedPos(uint32_t ch) {
    int64_t cccv = pbUnicodeCccv(ch);
    return cccv >= PB_UNICODE_CCCV_FIXED_POS_START && cccv <= PB_UNICODE_CCCV_FIXED_POS_END;
}
