// What a conversion does with invalid characters and with a byte order mark. Without flags, an invalid character is
// replaced by U+FFFD, or by "?" in a charset that lacks it; a reader drops a mark at the beginning, and a writer writes
// none. Any thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER = 1;  // the conversion fails
constexpr int64_t PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS = 2;   // they are left out
constexpr int64_t PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK = 4;      // it is read as an ordinary character
constexpr int64_t PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK = 8;      // for UTF-8, UTF-16 and UTF-32

extern "C" {
// Clears unknown bits, and ABORT_ON_INVALID_CHARACTER if IGNORE_INVALID_CHARACTERS is set too.
int64_t pbCharsetFlagsNormalize(int64_t flags);

int64_t pbCharsetFlagsFromString(PbString* pbs);
New<PbString> pbCharsetFlagsToString(int64_t flags);
void pb___CharsetFlagsStartup();
void pb___CharsetFlagsShutdown();
}
