// What became of a message on one flow. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP___FLOW_SEND_RESULT_SENT = 0;                     // the channel has taken all its bytes
constexpr int64_t SIPTP___FLOW_SEND_RESULT_ERROR_FLOW = 1;               // the flow ended first
constexpr int64_t SIPTP___FLOW_SEND_RESULT_ERROR_FILTER = 2;             // a send filter refused it
constexpr int64_t SIPTP___FLOW_SEND_RESULT_ERROR_MTU = 3;                // it is too large for UDP
constexpr int64_t SIPTP___FLOW_SEND_RESULT_ERROR_SUBJECT_ALT_NAMES = 4;  // the peer is not the one it is meant for

constexpr bool SIPTP___FLOW_SEND_RESULT_OK(int64_t sr) {
    return sr >= SIPTP___FLOW_SEND_RESULT_SENT && sr <= SIPTP___FLOW_SEND_RESULT_ERROR_SUBJECT_ALT_NAMES;
}

extern "C" {
// An unknown name gives -1; an invalid value ends the process.
int64_t siptp___FlowSendResultFromString(PbString* pbs);
New<PbString> siptp___FlowSendResultToString(int64_t sr);

void siptp___FlowSendResultStartup();
void siptp___FlowSendResultShutdown();
}
