/*
 * Checks tokens of JSON in arrays of code points. The functions for numbers verify their arguments
 * and then apply the grammar templates, and a whole text is valid if the skipped length equals its
 * own.
 */
#include "pb/json/pb_json_syntax.h"
#include "pb/base/text/pb_string.h"
#include "pb/json/pb_json_number.h"
#include "pb/json/pb_json_options.h"
#include "pb/unicode/pb_unicode_properties.h"

// The test for a positive length is needed because an empty text skips 0 characters, which equals
// its length. "01" fails since only the zero is skipped, 1 of 2 characters, and so does "1.".
int pbJsonValidateNumber(PbString* jsonNumber) {
    PB_CHECK( jsonNumber );
    int64_t length = pbStringLength(jsonNumber);
    return length > 0 && pb___JsonSkipNumber(pbStringBacking(jsonNumber), length) == length;
}

int pbJsonValidateString(PbString* jsonString) {
    PB_CHECK( jsonString );
    return pbCharsAllOk(pbStringBacking(jsonString), pbStringLength(jsonString));
}

int pbJsonValidateMemberName(PbString* memberName) {
    PB_CHECK( memberName );
    return pbJsonValidateString(memberName);
}

// A null pointer is accepted for an empty text only.
static void checkText(const uint32_t* chs, int64_t length) {
    PB_CHECK( length >= 0 );
    PB_CHECK( chs || length == 0 );
}

// The truth value becomes the length: 1 or 0.
int64_t pb___JsonSkipChar(const uint32_t* chs, int64_t length, uint32_t ch) {
    checkText(chs, length);
    return length > 0 && *chs == ch;
}

// The four blanks of the JSON grammar are accepted whatever the flags are.
int64_t pb___JsonSkipWs(const uint32_t* chs, int64_t length, int64_t flags) {
    checkText(chs, length);
    auto isSpace = [flags](uint32_t ch) {
        return ch == ' ' || ch == '\t' || ch == '\n' || ch == '\r' ||
               (flags & PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE && pbUnicodeIsWhiteSpace(ch));
    };
    return std::find_if_not(chs, chs + length, isSpace) - chs;
}

int64_t pb___JsonSkipNumber(const uint32_t* chs, int64_t length) {
    checkText(chs, length);
    return pb::skipJsonNumber(chs, chs + length);
}

// A leading zero is a complete integer part, so "012" gives 1.
int64_t pb___JsonSkipInt(const uint32_t* chs, int64_t length) {
    checkText(chs, length);
    return pb::skipJsonInt(chs, chs + length);
}

// A point without a digit after it gives 0.
int64_t pb___JsonSkipFrac(const uint32_t* chs, int64_t length) {
    checkText(chs, length);
    return pb::skipJsonFrac(chs, chs + length);
}

// An exponent needs a digit: "e+" gives 0, "e+5" gives 3.
int64_t pb___JsonSkipExp(const uint32_t* chs, int64_t length) {
    checkText(chs, length);
    return pb::skipJsonExp(chs, chs + length);
}
