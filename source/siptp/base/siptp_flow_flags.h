// What the owner of a flow may set on it. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP_FLOW_FLAG_PRIVATE = 1;  // only messages that are given the flow go over it

extern "C" {
int64_t siptpFlowFlagsNormalize(int64_t flags);  // drops unknown bits, as both conversions do
int64_t siptpFlowFlagsFromString(PbString* pbs);
New<PbString> siptpFlowFlagsToString(int64_t flags);

void siptp___FlowFlagsStartup();
void siptp___FlowFlagsShutdown();
}
