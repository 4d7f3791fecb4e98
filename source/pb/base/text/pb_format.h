// The format language, in which all text is built from arguments, and its encoders and decoders of values:
//     %  flags -0_+ ^'#~  width or *  .precision or .*  !base or !*  and one of
//     i  int64_t in the base (10)            b  int: true or false         o s     object or null
//     X  the same, base 16                   c  int: a code point          lc lw   NUL-terminated text or null
//     A  the same, as wide as the precision  r  double, 6 digits           lC lW   text or null, int64_t length or -1
//     m  width TABs, or code points with the number given as the precision           %  itself
// A conversion with "~" releases its object or frees its text. A format without a conversion aborts, so one that may
// have none begins with "%#%", which adds nothing.
#pragma once
#include <cstdarg>
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_FORMAT_FLAG_LEFTALIGN = 1;      // blanks after the text, not before it
constexpr int64_t PB_FORMAT_FLAG_ZEROPAD = 2;        // zeros before the digits
constexpr int64_t PB_FORMAT_FLAG_NOSIGN = 4;         // not even for negative numbers
constexpr int64_t PB_FORMAT_FLAG_PLUSPOS = 8;        // "+" before the others
constexpr int64_t PB_FORMAT_FLAG_BLANKPOS = 16;      // " " before the others
constexpr int64_t PB_FORMAT_FLAG_UPPERCASE = 32;     // digits, prefixes and truth values
constexpr int64_t PB_FORMAT_FLAG_BASEMNEMONIC = 64;  // prefixes 0b, 0o, 0x, 0d; "N:" for other bases
constexpr int64_t PB_FORMAT_FLAG_BASENUMERIC = 128;  // prefix "N:"
constexpr int64_t PB_FORMAT_FLAG_BASEDECIMAL = 256;  // prefix for base 10, too

extern "C" {
New<PbString> pb___FormatArgList(PbString* fmt, va_list* args);

New<PbString> pbFormatEncodeBool(int value, int64_t minWidth, int64_t flags);
New<PbString> pbFormatEncodeInt(int64_t value, int64_t base, int64_t minWidth, int64_t flags);
New<PbString> pbFormatEncodeReal(double value, int64_t base, int64_t minWidth, int64_t precision, int64_t flags);
New<PbString> pbFormatEncodeChars(const uint32_t* chs, int64_t length, int64_t minWidth, int64_t flags);
void pb___FormatEncodeChars(PbString** dest, const uint32_t* chs, int64_t length, int64_t minWidth, int64_t flags);

// These read a value at the start of a text, and count what they read. Base -1: as the text's prefix says, or 10.
int pbFormatTryDecodeIntChars(const uint32_t* chs, int64_t length, int64_t base, int64_t* value, int64_t* consumed);
int pbFormatTryDecodeRealChars(const uint32_t* chs, int64_t length, int64_t base, double* value, int64_t* consumed);
int pbFormatTryDecodeBoolChars(const uint32_t* chs, int64_t length, int allowNumbers, int* value, int64_t* consumed);
int pbFormatTryDecodeInt(PbString* src, int64_t srcOffset, int64_t srcLength, int64_t base, int64_t* value,
                         int64_t* consumed);
int pbFormatTryDecodeReal(PbString* src, int64_t srcOffset, int64_t srcLength, int64_t base, double* value,
                          int64_t* consumed);
int pbFormatTryDecodeBool(PbString* src, int64_t srcOffset, int64_t srcLength, int allowNumbers, int* value,
                          int64_t* consumed);

int64_t pbFormatFlagsNormalize(int64_t flags);
int64_t pbFormatFlagsFromString(PbString* pbs);
New<PbString> pbFormatFlagsToString(int64_t flags);

void pb___FormatStartup();
void pb___FormatShutdown();
void pb___FormatFlagsStartup();
void pb___FormatFlagsShutdown();
}

namespace pb {
// Whether a number is the whole text.
inline bool isInt(PbString* text, int64_t base, int64_t* value) {
    int64_t length = pbStringLength(text), consumed;
    return pbFormatTryDecodeInt(text, 0, length, base, value, &consumed) && consumed == length;
}

// An argument as the conversions read it: they cannot tell a plain int from an int64_t.
template <class T> auto formatArgument(const T& argument) {
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) return int64_t(argument);
    else if constexpr (requires { argument.obj; }) return argument.obj;
    else return +argument;
}

// Text from C++ values, for %i as well as for %b: pb::format("%lc: %i of %i", name, 1, count)
template <class... Args> New<PbString> format(const char* fmt, const Args&... args) {
    return pbStringCreateFromFormatCstr(fmt, -1, formatArgument(args)...);
}
}  // namespace pb
