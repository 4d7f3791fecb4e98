// What a TLS flow does when its TLS stack gets another identity or trusts other certificates. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP_FLOW_CHANGE_RESPONSE_NONE = 0;
constexpr int64_t SIPTP_FLOW_CHANGE_RESPONSE_UNACQUIRABLE = 1;       // it serves only those who hold it
constexpr int64_t SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE_DESIRED = 2;  // it ends when nobody holds it
constexpr int64_t SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE = 3;          // it ends at once

constexpr bool SIPTP_FLOW_CHANGE_RESPONSE_OK(int64_t resp) {
    return resp >= SIPTP_FLOW_CHANGE_RESPONSE_NONE && resp <= SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE;
}

extern "C" {
// An unknown name gives -1; an invalid value ends the process.
int64_t siptpFlowChangeResponseFromString(PbString* pbs);
New<PbString> siptpFlowChangeResponseToString(int64_t resp);

void siptp___FlowChangeResponseStartup();
void siptp___FlowChangeResponseShutdown();
}
