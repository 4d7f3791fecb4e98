/*
 * Puts a C interface with range checks in front of the inline Unicode lookups. Single answers are
 * returned as integers. Mappings come back as pointers into the constant tables, with their length
 * and type stored through optional pointers.
 */
#include "pb/unicode/pb_unicode_db.h"
#include "pb/base/text/pb_string.h"
#include "pb/unicode/pb_unicode_lookup.h"

int64_t pb___UnicodeGencDbLookup(uint32_t ch) {
    // The lookup itself doesn't check. 0x10FFFF / 256 is 0x10FF, the last block number in the
    // table; a larger code point would take block data for a block number.
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::category(ch);
}

int64_t pb___UnicodeScriptDbLookup(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::script(ch);
}

int64_t pb___UnicodeCccvDbLookup(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::combiningClass(ch);
}

int64_t pb___UnicodeDecimalDbLookup(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::decimalDigit(ch);
}

int64_t pb___UnicodeHexDigitDbLookup(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::hexadecimalDigit(ch);
}

int pb___UnicodeWhiteSpaceDbLookup(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::isWhiteSpace(ch);
}

int pb___UnicodeNlfDbLookup(uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    return pb::unicode::isNewline(ch);
}

template <auto lookup> static const uint32_t* lookUpCase(uint32_t ch, int64_t* length) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    pb::unicode::Mapping found = lookup(ch);
    if (length) *length = std::ssize(found);
    // An empty mapping still points into the map, so it is turned into null here.
    return found.empty() ? nullptr : found.data();
}

const uint32_t* pb___UnicodeUpperCaseDbLookup(uint32_t ch, int64_t* length) {
    return lookUpCase<pb::unicode::upperCase>(ch, length);
}

const uint32_t* pb___UnicodeLowerCaseDbLookup(uint32_t ch, int64_t* length) {
    return lookUpCase<pb::unicode::lowerCase>(ch, length);
}

const uint32_t* pb___UnicodeCaseFoldDbLookup(uint32_t ch, int64_t* length) {
    return lookUpCase<pb::unicode::caseFold>(ch, length);
}

const uint32_t* pb___UnicodeCdmDbLookup(uint32_t ch, int64_t* length, int64_t* type) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    // A code point without a decomposition gets the first entry, which stands for none.
    const pb::unicode::Decomposition& found = pb::unicode::decomposition(ch);
    if (length) *length = found.length;
    if (type) *type = found.type;
    return found.length ? found.begin() : nullptr;
}

int pb___UnicodeCompDbLookup(uint32_t ch1, uint32_t ch2, uint32_t* composite) {
    PB_CHECK( PB_CHAR_OK( ch1 ) );
    // compose() packs the pair into one key with 21 bits for the second, so a larger one would
    // spill into the first.
    PB_CHECK( PB_CHAR_OK( ch2 ) );
    uint32_t found = pb::unicode::compose(ch1, ch2);
    if (composite) *composite = found;
    return found != 0;
}
