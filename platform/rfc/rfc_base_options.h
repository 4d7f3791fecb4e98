// How encoded bytes are divided into lines.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t RFC_BASE_FLAG_END_LAST_LINE = 2;  // otherwise line ends only stand between lines

extern "C" {
PB_TYPE(RfcBaseOptions, rfcBaseOptions, rfc, RFC_BASE_OPTIONS);
New<RfcBaseOptions> rfcBaseOptionsCreate();
int64_t rfcBaseOptionsFlags(RfcBaseOptions* opt);
void rfcBaseOptionsSetFlags(RfcBaseOptions** opt, int64_t flags);
int64_t rfcBaseOptionsOutputLineLength(RfcBaseOptions* opt);  // 0, the default: all in one line
void rfcBaseOptionsSetOutputLineLength(RfcBaseOptions** opt, int64_t length);
int64_t rfcBaseOptionsOutputNlf(RfcBaseOptions* opt);  // a flag of PB_NLF_FLAG_..., by default CR LF
void rfcBaseOptionsSetOutputNlf(RfcBaseOptions** opt, int64_t nlfFlags);
}
