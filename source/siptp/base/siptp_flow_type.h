// How a flow came to be. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP_FLOW_TYPE_VIRTUAL = 0;   // one remote address on the component's UDP channel
constexpr int64_t SIPTP_FLOW_TYPE_OUTGOING = 1;  // a connection that we opened
constexpr int64_t SIPTP_FLOW_TYPE_INCOMING = 2;  // a connection that we accepted

constexpr bool SIPTP_FLOW_TYPE_OK(int64_t tp) {
    return tp >= SIPTP_FLOW_TYPE_VIRTUAL && tp <= SIPTP_FLOW_TYPE_INCOMING;
}

extern "C" {
// An unknown name gives -1; an invalid value ends the process.
int64_t siptpFlowTypeFromString(PbString* pbs);
New<PbString> siptpFlowTypeToString(int64_t tp);

void siptp___FlowTypeStartup();
void siptp___FlowTypeShutdown();
}
