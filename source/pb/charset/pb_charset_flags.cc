/*
 * Gives the conversion flags names for use as text, and reduces a set of flags to a consistent
 * one.
 */
#include "pb/charset/pb_charset_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(pb, CharsetFlags, PB_NAME(PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER),
                PB_NAME(PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS), PB_NAME(PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK),
                PB_NAME(PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK));

int64_t pbCharsetFlagsNormalize(int64_t flags) {
    // 3 becomes 2, and 5 stays 5.
    if (flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS) flags &= ~PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER;
    return flags & 0xF;
}
