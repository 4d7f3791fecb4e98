// A message that waits for its turn on one flow, and what became of it there. The flow ends each job exactly once.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "siptp/send/siptp_flow_send_result.h"

struct PbBuffer;
struct PbSignalable;
struct PbVector;
struct SipsnMessage;
struct SiptpAddress;
struct SiptpLocation;
struct SiptpOptions;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpFlowSendJob, siptp___FlowSendJob, siptp, SIPTP___FLOW_SEND_JOB);
New<SiptpFlowSendJob> siptp___FlowSendJobCreate(SipsnMessage* msg, SiptpLocation* optionalLocation,
                                                PbString* optionalBranch, PbVector* optionalSendFilters,
                                                TrAnchor* optionalAnchor);
void siptp___FlowSendJobTraceCompleteAnchor(SiptpFlowSendJob* job, TrAnchor* anchor);

// What it was created with; null for what was not given.
New<SipsnMessage> siptp___FlowSendJobMessage(SiptpFlowSendJob* job);
New<SiptpLocation> siptp___FlowSendJobLocation(SiptpFlowSendJob* job);
int siptp___FlowSendJobHasLocation(SiptpFlowSendJob* job);
New<PbString> siptp___FlowSendJobBranch(SiptpFlowSendJob* job);
int siptp___FlowSendJobHasBranch(SiptpFlowSendJob* job);
New<PbVector> siptp___FlowSendJobSendFilters(SiptpFlowSendJob* job);
int siptp___FlowSendJobHasSendFilters(SiptpFlowSendJob* job);

// Puts a Via for the local address on top of a request, runs the send filters and encodes what they leave. Null when
// one of them refuses. The job's own message stays as it is.
New<PbBuffer> siptp___FlowSendJobTryEncodeMessage(SiptpFlowSendJob* job, SiptpOptions* opt, SiptpAddress* localAddress,
                                                  PbString* localHost, PbString* optionalMaddrHost);

// For the flow. Ending a job a second time ends the process.
void siptp___FlowSendJobSetEnd(SiptpFlowSendJob* job, PbBuffer* sentMessage);
void siptp___FlowSendJobSetError(SiptpFlowSendJob* job, int64_t sendResult);

// The result is -1 until the end. Only a job that was sent has bytes.
int siptp___FlowSendJobEnd(SiptpFlowSendJob* job);
void siptp___FlowSendJobEndAddSignalable(SiptpFlowSendJob* job, PbSignalable* signalable);
void siptp___FlowSendJobEndDelSignalable(SiptpFlowSendJob* job, PbSignalable* signalable);
int64_t siptp___FlowSendJobSendResult(SiptpFlowSendJob* job);
int siptp___FlowSendJobHasSendResult(SiptpFlowSendJob* job);
New<PbBuffer> siptp___FlowSendJobSentMessage(SiptpFlowSendJob* job);
int siptp___FlowSendJobHasSentMessage(SiptpFlowSendJob* job);
}
