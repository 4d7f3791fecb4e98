#include "siptp/base/siptp_flow_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(siptp, FlowFlags, PB_NAME(SIPTP_FLOW_FLAG_PRIVATE));

int64_t siptpFlowFlagsNormalize(int64_t flags) { return flags & SIPTP_FLOW_FLAG_PRIVATE; }
