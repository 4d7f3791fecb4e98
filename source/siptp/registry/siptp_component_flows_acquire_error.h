// Why there was no flow to be had for an address. It shows in traces only. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_NO_FLOWS = 0;
constexpr int64_t SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_EXPLICIT_FLOWS_ONLY = 1;
constexpr int64_t SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_IN_FILTER = 2;
constexpr int64_t SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_NON_AQUIRABLE_FLOW_EXISTS = 3;
constexpr int64_t SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_TOO_MANY_FLOWS = 4;
constexpr int64_t SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_FLOW_CREATE = 5;

constexpr bool SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_OK(int64_t err) {
    return err >= SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_NO_FLOWS &&
           err <= SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_FLOW_CREATE;
}

extern "C" {
// An unknown name gives -1; an invalid value ends the process.
int64_t siptpComponentFlowsAcquireErrorFromString(PbString* pbs);
New<PbString> siptpComponentFlowsAcquireErrorToString(int64_t err);

void siptp___ComponentFlowsAcquireErrorStartup();
void siptp___ComponentFlowsAcquireErrorShutdown();
}
