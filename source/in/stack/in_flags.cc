#include "in/stack/in_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(in, Flags, PB_NAME(IN_FLAG_LOOPBACK_ONLY));

int64_t inFlagsNormalize(int64_t flags) { return flags & IN_FLAG_LOOPBACK_ONLY; }
