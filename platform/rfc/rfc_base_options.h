// How encoded bytes are divided into lines.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t RFC_BASE_FLAG_END_LAST_LINE = 2;  // otherwise line ends only stand between lines

extern "C" {
PB_TYPE(RfcBaseOptions, rfcBaseOptions, rfc, RFC_BASE_OPTIONS);
New<RfcBaseOptions> rfcBaseOptionsCreate();

// RFC_BASE_FLAG_* bits, by default none.
int64_t rfcBaseOptionsFlags(RfcBaseOptions* opt);
void rfcBaseOptionsSetFlags(Ref<RfcBaseOptions>* opt, int64_t flags);

// In characters, without the line end. The default, 0, puts all in one line. A negative length ends the process.
int64_t rfcBaseOptionsOutputLineLength(RfcBaseOptions* opt);
void rfcBaseOptionsSetOutputLineLength(Ref<RfcBaseOptions>* opt, int64_t length);

// The line end, as a PB_NLF_FLAG_* bit. The default is CR LF.
int64_t rfcBaseOptionsOutputNlf(RfcBaseOptions* opt);
void rfcBaseOptionsSetOutputNlf(Ref<RfcBaseOptions>* opt, int64_t nlfFlags);
}
