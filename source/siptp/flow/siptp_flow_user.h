// A use of a flow, which lasts until the last reference to the user is released. A flow that is used is not closed for
// idleness, and a desired termination waits. Any thread may call.
#pragma once
#include "siptp/flow/siptp_flow.h"

extern "C" {
PB_TYPE(SiptpFlowUser, siptpFlowUser, siptp, SIPTP_FLOW_USER);
New<SiptpFlowUser> siptpFlowUserCreate(SiptpFlow* flow, TrAnchor* optionalAnchor);  // also of a flow that has ended
void siptpFlowUserTraceCompleteAnchor(SiptpFlowUser* user, TrAnchor* anchor);
New<SiptpFlow> siptpFlowUserFlow(SiptpFlowUser* user);
}
