// The characters that end a line. A writer uses the lowest flag of a set; a reader takes each of them as an end.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_NLF_FLAG_LF = 1, PB_NLF_FLAG_CR = 2, PB_NLF_FLAG_CRLF = 4, PB_NLF_FLAG_NEL = 8,
                  PB_NLF_FLAG_VT = 16, PB_NLF_FLAG_FF = 32, PB_NLF_FLAG_LS = 64, PB_NLF_FLAG_PS = 128;

extern "C" {
int64_t pbNlfFlagsNormalize(int64_t flags);
int64_t pbNlfFlagsFromString(PbString* pbs);
New<PbString> pbNlfFlagsToString(int64_t flags);
New<PbString> pbNlfFlagsNlfString(int64_t flags);  // the end that a writer uses

// How long the line end at the beginning is, 0 when there is none; and how much comes before the next one.
int64_t pb___NlfFlagsSkipCharsNlf(const uint32_t* chs, int64_t length, int64_t flags, int64_t* optionalFlag);
int64_t pb___NlfFlagsSkipCharsNonNlf(const uint32_t* chs, int64_t length, int64_t flags);
int64_t pb___NlfFlagsSkipUtf8BytesNlf(const uint8_t* bytes, int64_t length, int64_t flags, int64_t* optionalFlag);
int64_t pb___NlfFlagsSkipUtf8BytesNonNlf(const uint8_t* bytes, int64_t length, int64_t flags);

void pb___NlfFlagsStartup();
void pb___NlfFlagsShutdown();
}
