// Arrays of code points, and their way to and from ASCII, UTF-8 and wide strings. Bad text is replaced or dropped,
// never refused. A converter writes what fits, and returns the number of elements that the complete result needs.
#pragma once
#include <cstdint>

constexpr bool PB_CHAR_OK(uint32_t ch) { return ch <= 0x10FFFF; }

namespace pb {  // in ASCII

constexpr bool isLower(uint32_t ch) { return ch >= 'a' && ch <= 'z'; }

constexpr bool isUpper(uint32_t ch) { return ch >= 'A' && ch <= 'Z'; }

constexpr bool isDigit(uint32_t ch) { return ch >= '0' && ch <= '9'; }
}  // namespace pb

extern "C" {
int pbCharsAllOk(const uint32_t* chs, int64_t length);
int64_t pbCharsSanitize(uint32_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength);

// With addNul, a terminating NUL follows the result and is counted.
int64_t pbCharsConvertToAscii(uint8_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);
int64_t pbCharsConvertToUtf8(uint8_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);
int64_t pbCharsConvertToCstr(char* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);
int64_t pbCharsConvertToWcstr(wchar_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);

int64_t pbCharsConvertFromAscii(uint32_t* dest, int64_t destLength, const uint8_t* src, int64_t srcLength);
int64_t pbCharsConvertFromUtf8(uint32_t* dest, int64_t destLength, const uint8_t* src, int64_t srcLength);
int64_t pbCharsConvertFromCstr(uint32_t* dest, int64_t destLength, const char* src, int64_t srcLength);
int64_t pbCharsConvertFromWcstr(uint32_t* dest, int64_t destLength, const wchar_t* src, int64_t srcLength);
}
