// The one holder of a flow who may set its flags and end it. The ownership lasts until the last reference to the owner
// is released. A flow that is owned is not closed for idleness, and a desired termination waits.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "siptp/flow/siptp_flow.h"

struct SiptpComponent;
struct SiptpLocation;

extern "C" {
PB_TYPE(SiptpFlowOwner, siptpFlowOwner, siptp, SIPTP_FLOW_OWNER);

// Opens a new flow with these SIPTP_FLOW_FLAG_* bits; watch the flow to learn whether it becomes active. Null under
// SIPTP_FLAG_NO_FLOWS, when there is no room within maxFlows, when a UDP flow to that address exists already, and when
// the component lacks the stack or channel for the transport or can't begin to connect.
New<SiptpFlowOwner> siptpFlowOwnerTryCreate(SiptpComponent* comp, SiptpLocation* location, int64_t flags,
                                            TrAnchor* optionalAnchor);
// Null when the flow has an owner.
New<SiptpFlowOwner> siptpFlowOwnerTryCreateWithFlow(SiptpFlow* flow, TrAnchor* optionalAnchor);
void siptpFlowOwnerTraceCompleteAnchor(SiptpFlowOwner* owner, TrAnchor* anchor);

New<SiptpFlow> siptpFlowOwnerFlow(SiptpFlowOwner* owner);
int64_t siptpFlowOwnerFlags(SiptpFlowOwner* owner);
void siptpFlowOwnerSetFlags(SiptpFlowOwner* owner, int64_t flags);  // they stay when the owner leaves

// The first ends the flow when it has neither owner nor user, or after flowMaxTerminateDesiredTime; the second now.
void siptpFlowOwnerSetTerminateDesired(SiptpFlowOwner* owner);
void siptpFlowOwnerTerminate(SiptpFlowOwner* owner);
}
