// The flags of a network stack. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_FLAG_LOOPBACK_ONLY = 1;  // the stack takes only a loopback address

extern "C" {
void in___FlagsStartup();
void in___FlagsShutdown();

// All three drop unknown bits and names. The text is the names joined by "|".
int64_t inFlagsNormalize(int64_t flags);
int64_t inFlagsFromString(PbString* pbs);
New<PbString> inFlagsToString(int64_t flags);
}
