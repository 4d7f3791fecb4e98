#include "pb/unicode/pb_unicode_db.h"
#include "pb/base/text/pb_string.h"
#include "pb/unicode/pb_unicode_lookup.h"

#define LOOKUP(Result, Name, lookup)                   \
    Result pb___Unicode##Name##DbLookup(uint32_t ch) { \
        PB_CHECK( PB_CHAR_OK( ch ) );                  \
        return pb::unicode::lookup(ch);                \
    }
LOOKUP(int64_t, Genc, category)
LOOKUP(int64_t, Script, script)
LOOKUP(int64_t, Cccv, combiningClass)
LOOKUP(int64_t, Decimal, decimalDigit)
LOOKUP(int64_t, HexDigit, hexadecimalDigit)
LOOKUP(int, WhiteSpace, isWhiteSpace)
LOOKUP(int, Nlf, isNewline)

#define CASE_LOOKUP(Name, name)                                                  \
    const uint32_t* pb___Unicode##Name##DbLookup(uint32_t ch, int64_t* length) { \
        PB_CHECK( PB_CHAR_OK( ch ) );                                            \
        pb::unicode::Mapping found = pb::unicode::name(ch);                      \
        if (length) *length = std::ssize(found);                                 \
        return found.empty() ? nullptr : found.data();                           \
    }
CASE_LOOKUP(UpperCase, upperCase)
CASE_LOOKUP(LowerCase, lowerCase)
CASE_LOOKUP(CaseFold, caseFold)

const uint32_t* pb___UnicodeCdmDbLookup(uint32_t ch, int64_t* length, int64_t* type) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    const pb::unicode::Decomposition& found = pb::unicode::decomposition(ch);
    if (length) *length = found.length;
    if (type) *type = found.type;
    return found.length ? found.begin() : nullptr;
}

int pb___UnicodeCompDbLookup(uint32_t ch1, uint32_t ch2, uint32_t* composite) {
    PB_CHECK( PB_CHAR_OK( ch1 ) );
    PB_CHECK( PB_CHAR_OK( ch2 ) );
    uint32_t found = pb::unicode::compose(ch1, ch2);
    if (composite) *composite = found;
    return found != 0;
}
