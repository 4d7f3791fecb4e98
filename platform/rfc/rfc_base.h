// Bytes as text (RFC 4648): base 16 and base 64. Any thread may call. A null argument and an encoding other than
// RFC_BASE_16 and RFC_BASE_64 end the process.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"

struct RfcBaseOptions;

constexpr int64_t RFC_BASE_16 = 0;
constexpr int64_t RFC_BASE_64 = 3;

constexpr bool RFC_BASE_OK(int64_t encoding) { return encoding == RFC_BASE_16 || encoding == RFC_BASE_64; }

extern "C" {
// Base 16 is written in upper case, base 64 with padding. The first gives one line without a line end, the second the
// lines that the options ask for.
New<PbString> rfcBaseEncodeToString(PbBuffer* buf, int64_t encoding);
New<PbBuffer> rfcBaseEncodeWithOptions(PbBuffer* buf, int64_t encoding, RfcBaseOptions* opt);

// These return null for anything but whole groups of digits, so also for blanks, line ends and missing padding. Base 16
// may be in either case. An empty text gives an empty buffer.
New<PbBuffer> rfcBaseTryDecode(PbBuffer* buf, int64_t encoding);
New<PbBuffer> rfcBaseTryDecodeString(PbString* pbs, int64_t encoding);
}
