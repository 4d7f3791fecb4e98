// Tests for the tokens of JSON. Any thread may call. A null string or a negative length ends the process.
#pragma once
#include <cstdint>

struct PbString;

extern "C" {
// Whether the whole text is a JSON number.
int pbJsonValidateNumber(PbString* jsonNumber);

// These test the content of a string or name, without quotes and escapes. All code points up to 0x10FFFF are valid.
int pbJsonValidateString(PbString* jsonString);
int pbJsonValidateMemberName(PbString* memberName);

// These return the length of what they name at the start of a text, or 0 if the text does not begin with it: the given
// character, white space (flags: PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE), a number, or a number's integer part,
// fraction or exponent.
int64_t pb___JsonSkipChar(const uint32_t* chs, int64_t length, uint32_t ch);
int64_t pb___JsonSkipWs(const uint32_t* chs, int64_t length, int64_t flags);
int64_t pb___JsonSkipNumber(const uint32_t* chs, int64_t length);
int64_t pb___JsonSkipInt(const uint32_t* chs, int64_t length);
int64_t pb___JsonSkipFrac(const uint32_t* chs, int64_t length);
int64_t pb___JsonSkipExp(const uint32_t* chs, int64_t length);
}
