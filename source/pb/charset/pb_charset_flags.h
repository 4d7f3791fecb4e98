// What a conversion does with invalid characters (otherwise it puts a substitute in their place) and with a mark of the
// byte order at the beginning (otherwise a reader drops it, and a writer writes none).
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER = 1, PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS = 2,
                  PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK = 4,  // it is an ordinary character
    PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK = 8;

extern "C" {
int64_t pbCharsetFlagsNormalize(int64_t flags);
int64_t pbCharsetFlagsFromString(PbString* pbs);
New<PbString> pbCharsetFlagsToString(int64_t flags);
void pb___CharsetFlagsStartup();
void pb___CharsetFlagsShutdown();
}
