// Bytes as text (RFC 4648): base 16 in upper case, and base 64 with padding. A decoder takes base 16 in either case,
// and gives null for anything but whole groups of digits; no digits are no bytes.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"

struct RfcBaseOptions;

constexpr int64_t RFC_BASE_16 = 0, RFC_BASE_64 = 3;

constexpr bool RFC_BASE_OK(int64_t encoding) { return encoding == RFC_BASE_16 || encoding == RFC_BASE_64; }

extern "C" {
New<PbString> rfcBaseEncodeToString(PbBuffer* buf, int64_t encoding);  // in one line
New<PbBuffer> rfcBaseEncodeWithOptions(PbBuffer* buf, int64_t encoding, RfcBaseOptions* opt);
New<PbBuffer> rfcBaseTryDecode(PbBuffer* buf, int64_t encoding);
New<PbBuffer> rfcBaseTryDecodeString(PbString* pbs, int64_t encoding);
}
