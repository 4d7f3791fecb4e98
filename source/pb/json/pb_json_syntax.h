// The words of JSON: what is a number, a string or white space.
#pragma once
#include <cstdint>

struct PbString;

extern "C" {
int pbJsonValidateNumber(PbString* jsonNumber);
int pbJsonValidateString(PbString* jsonString);
int pbJsonValidateMemberName(PbString* memberName);

// How long it is at the beginning of a text; 0 when there is none.
int64_t pb___JsonSkipChar(const uint32_t* chs, int64_t length, uint32_t ch);
int64_t pb___JsonSkipWs(const uint32_t* chs, int64_t length, int64_t flags);
int64_t pb___JsonSkipNumber(const uint32_t* chs, int64_t length);
int64_t pb___JsonSkipInt(const uint32_t* chs, int64_t length);
int64_t pb___JsonSkipFrac(const uint32_t* chs, int64_t length);
int64_t pb___JsonSkipExp(const uint32_t* chs, int64_t length);
}
