// Punycode (RFC 3492): any text written with ASCII characters only. Any thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
// Both return null when the result would have more than maxResultLength code points; -1 sets no limit, and a smaller
// number ends the process.

// The ASCII characters of the source, then "-" if there are any, then the other characters as digits. Null also for a
// source that holds U+10FFFF.
New<PbString> inDnsPunycodeTryEncode(PbString* source, int64_t maxResultLength);

// Null also for a source that is not Punycode. Digits may be capital letters.
New<PbString> inDnsPunycodeTryDecode(PbString* source, int64_t maxResultLength);
}
