// Arrays of code points, and their conversion to and from ASCII, UTF-8 (also called Cstr) and wide text. Bad text is
// replaced or dropped, never refused. Any thread may call.
//
// A converter writes at most destLength elements, and returns the number that the whole result has. So a call with a
// destLength of 0 only measures. A negative length, and a null array whose length is not 0, end the process.
#pragma once
#include <cstdint>

constexpr bool PB_CHAR_OK(uint32_t ch) { return ch <= 0x10FFFF; }

// These know only ASCII.
namespace pb {
constexpr bool isLower(uint32_t ch) { return ch >= 'a' && ch <= 'z'; }

constexpr bool isUpper(uint32_t ch) { return ch >= 'A' && ch <= 'Z'; }

constexpr bool isDigit(uint32_t ch) { return ch >= '0' && ch <= '9'; }
}  // namespace pb

extern "C" {
int pbCharsAllOk(const uint32_t* chs, int64_t length);  // whether none is above 0x10FFFF

// Joins each pair of UTF-16 surrogates into one code point. Drops single surrogates and values above 0x10FFFF. dest may
// be src.
int64_t pbCharsSanitize(uint32_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength);

// With addNul, a NUL follows the result and is counted. ToAscii writes "?" for what is not ASCII. The others write
// U+FFFD for a value above 0x10FFFF, and ToWcstr also for a NUL within the text.
int64_t pbCharsConvertToAscii(uint8_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);
int64_t pbCharsConvertToUtf8(uint8_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);
int64_t pbCharsConvertToCstr(char* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);
int64_t pbCharsConvertToWcstr(wchar_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul);

// Here srcLength may also be -1, for "up to the NUL". What is not valid in the encoding becomes U+FFFD. UTF-8 is read
// leniently: overlong forms and surrogates are accepted (see pb_utf8_strict.h), and a value above 0x10FFFF or a
// sequence that the end of the text cuts off is dropped.
int64_t pbCharsConvertFromAscii(uint32_t* dest, int64_t destLength, const uint8_t* src, int64_t srcLength);
int64_t pbCharsConvertFromUtf8(uint32_t* dest, int64_t destLength, const uint8_t* src, int64_t srcLength);
int64_t pbCharsConvertFromCstr(uint32_t* dest, int64_t destLength, const char* src, int64_t srcLength);
int64_t pbCharsConvertFromWcstr(uint32_t* dest, int64_t destLength, const wchar_t* src, int64_t srcLength);
}
