// The format language, which builds text from arguments as printf does, and the encoders and decoders of single values.
// Any thread may call. A conversion is written as
//
//     %[flags][width][.precision][!base]letter
//
// A "*" in place of the width, precision or base takes it from an int64_t argument. The width is a minimum.
//
//     letter  argument                             result
//     i       int64_t                              the number, in base 10 unless another is given
//     X       int64_t                              the number, in base 16 unless another is given
//     A       int64_t, from 0 to the precision     the number, padded with zeros to as many digits as the precision has
//     r       double                               the number, with "precision" digits after the point (default 6)
//     b       int                                  "true" or "false"
//     c       int                                  that code point
//     o, s    any object, or null                  its text, cut to "precision" code points; "null" for null
//     lc, lw  UTF-8 or wide text, or null          likewise; the text ends at its NUL
//     lC, lW  the same, then an int64_t length     likewise; a length of -1 means "up to the NUL"
//     m       none                                 "width" copies of the code point "precision" (default TAB)
//     %       none                                 a percent sign
//
//     flag   meaning, mostly one of the PB_FORMAT_FLAG_* below
//     - 0    LEFTALIGN, ZEROPAD
//     _ +    NOSIGN, PLUSPOS; a blank is BLANKPOS
//     ^      UPPERCASE
//     # ##   BASEMNEMONIC, BASENUMERIC; with either, a null object or text adds nothing in place of "null"
//     '      BASEDECIMAL
//     ~      the object is released, or the text freed with pbMemFree, after use
//
// The C functions cannot check the types of their arguments, so a plain int must be cast for %i; pb::format does that.
// An unknown or incomplete conversion ends the process, and so does a format without any conversion ("%%" is none). A
// format that may have none therefore begins with "%#%", which counts as one and adds nothing.
#pragma once
#include <cstdarg>
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_FORMAT_FLAG_LEFTALIGN = 1;      // blanks after the text, not before it
constexpr int64_t PB_FORMAT_FLAG_ZEROPAD = 2;        // zeros before the digits
constexpr int64_t PB_FORMAT_FLAG_NOSIGN = 4;         // no "-" before a negative number
constexpr int64_t PB_FORMAT_FLAG_PLUSPOS = 8;        // "+" before a number that is not negative
constexpr int64_t PB_FORMAT_FLAG_BLANKPOS = 16;      // " " before a number that is not negative
constexpr int64_t PB_FORMAT_FLAG_UPPERCASE = 32;     // for digits, prefixes, TRUE and FALSE
constexpr int64_t PB_FORMAT_FLAG_BASEMNEMONIC = 64;  // prefixes 0b, 0o, 0x, 0d; "N:" for other bases
constexpr int64_t PB_FORMAT_FLAG_BASENUMERIC = 128;  // the prefix "N:" for base N
constexpr int64_t PB_FORMAT_FLAG_BASEDECIMAL = 256;  // base 10 gets its prefix too, which it otherwise lacks

extern "C" {
// Formats the arguments, and leaves args behind the last one that was used.
New<PbString> pb___FormatArgList(PbString* fmt, va_list* args);

// These write one value, padded to minWidth code points. A real has "precision" digits after the point (-1: six), which
// are cut off, not rounded; one that is not finite is "NAN" or "INF". A base outside 2 to 36 and a negative minWidth
// end the process. pb___FormatEncodeChars appends its result to dest.
New<PbString> pbFormatEncodeBool(int value, int64_t minWidth, int64_t flags);
New<PbString> pbFormatEncodeInt(int64_t value, int64_t base, int64_t minWidth, int64_t flags);
New<PbString> pbFormatEncodeReal(double value, int64_t base, int64_t minWidth, int64_t precision, int64_t flags);
New<PbString> pbFormatEncodeChars(const uint32_t* chs, int64_t length, int64_t minWidth, int64_t flags);
void pb___FormatEncodeChars(Ref<PbString>* dest, const uint32_t* chs, int64_t length, int64_t minWidth, int64_t flags);

// These read a value at the start of a text, and return whether there was one. They skip white space before and after
// it, and stop at the first code point that does not belong to it. consumed receives how many were read, so compare it
// with the length to refuse trailing text. value and consumed may be null.
//
// The base is 2 to 36, or -1 to take it from a prefix (0b, 0o, 0d, 0x or "N:"; without one it is 10). An integer ends
// before the digit that would make it overflow. A real has "." or "," as its point and no exponent; one that is too
// large becomes the largest double. A truth value is "true" or "false" in either case. With allowNumbers it may also be
// a real, which is true unless it is 0.
//
// A base that is not one of those, and a range that does not lie within src, end the process.
int pbFormatTryDecodeIntChars(const uint32_t* chs, int64_t length, int64_t base, int64_t* value, int64_t* consumed);
int pbFormatTryDecodeRealChars(const uint32_t* chs, int64_t length, int64_t base, double* value, int64_t* consumed);
int pbFormatTryDecodeBoolChars(const uint32_t* chs, int64_t length, int allowNumbers, int* value, int64_t* consumed);
int pbFormatTryDecodeInt(PbString* src, int64_t srcOffset, int64_t srcLength, int64_t base, int64_t* value,
                         int64_t* consumed);
int pbFormatTryDecodeReal(PbString* src, int64_t srcOffset, int64_t srcLength, int64_t base, double* value,
                          int64_t* consumed);
int pbFormatTryDecodeBool(PbString* src, int64_t srcOffset, int64_t srcLength, int allowNumbers, int* value,
                          int64_t* consumed);

// Normalize drops unknown bits, and of flags that contradict each other keeps the one with the lowest value. The text
// of flags is their names, joined by "|".
int64_t pbFormatFlagsNormalize(int64_t flags);
int64_t pbFormatFlagsFromString(PbString* pbs);
New<PbString> pbFormatFlagsToString(int64_t flags);

void pb___FormatStartup();
void pb___FormatShutdown();
void pb___FormatFlagsStartup();
void pb___FormatFlagsShutdown();
}

namespace pb {
// Whether the whole text is one integer. The base is that of pbFormatTryDecodeInt; value may be null.
inline bool isInt(PbString* text, int64_t base, int64_t* value) {
    int64_t length = pbStringLength(text);
    int64_t consumed;
    return pbFormatTryDecodeInt(text, 0, length, base, value, &consumed) && consumed == length;
}

// Turns an argument into what the conversions read: any integer into an int64_t, a New or a Ref into a plain pointer.
template <class T> auto formatArgument(const T& argument) {
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) return int64_t(argument);
    else if constexpr (requires { argument.obj; }) return argument.obj;
    else return +argument;
}

// Formats C++ values; any integer type will do for %i, and a bool for %b. A New is not released unless its conversion
// has the flag "~".
//     pb::format("%lc: %i of %i", name, 1, count)
template <class... Args> New<PbString> format(const char* fmt, const Args&... args) {
    return pbStringCreateFromFormatCstr(fmt, -1, formatArgument(args)...);
}
}  // namespace pb
