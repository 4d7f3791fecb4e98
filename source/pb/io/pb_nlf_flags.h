// The kinds of line end (NLF, "newline function"), as a set of flags. A writer uses the lowest flag of its set. A
// reader takes each kind in its set as a line end, and prefers CR LF to a lone CR. Any thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_NLF_FLAG_LF = 1;
constexpr int64_t PB_NLF_FLAG_CR = 2;
constexpr int64_t PB_NLF_FLAG_CRLF = 4;
constexpr int64_t PB_NLF_FLAG_NEL = 8;   // U+0085, next line
constexpr int64_t PB_NLF_FLAG_VT = 16;   // vertical tab
constexpr int64_t PB_NLF_FLAG_FF = 32;   // form feed
constexpr int64_t PB_NLF_FLAG_LS = 64;   // U+2028, line separator
constexpr int64_t PB_NLF_FLAG_PS = 128;  // U+2029, paragraph separator
constexpr int64_t PB_NLF_FLAGS_ALL = 255;

extern "C" {
int64_t pbNlfFlagsNormalize(int64_t flags);   // clears unknown bits
int64_t pbNlfFlagsFromString(PbString* pbs);  // names joined by "|"; unknown ones are ignored
New<PbString> pbNlfFlagsToString(int64_t flags);
New<PbString> pbNlfFlagsNlfString(int64_t flags);  // the line end that a writer uses; "" without flags

// The Nlf functions return the length of the line end at the start of the text and store its flag; both are 0 when
// there is none. The NonNlf functions return the length of the text before the first line end, or all of it. Lengths
// are in code points or bytes. A negative length ends the process.
int64_t pb___NlfFlagsSkipCharsNlf(const uint32_t* chs, int64_t length, int64_t flags, int64_t* optionalFlag);
int64_t pb___NlfFlagsSkipCharsNonNlf(const uint32_t* chs, int64_t length, int64_t flags);
int64_t pb___NlfFlagsSkipUtf8BytesNlf(const uint8_t* bytes, int64_t length, int64_t flags, int64_t* optionalFlag);
int64_t pb___NlfFlagsSkipUtf8BytesNonNlf(const uint8_t* bytes, int64_t length, int64_t flags);

void pb___NlfFlagsStartup();
void pb___NlfFlagsShutdown();
}
