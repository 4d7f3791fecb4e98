// No lock of this module is taken inside a job's monitor.
#include "siptp/send/siptp_flow_send_job.h"
#include "pb/pb.h"
#include "sipsn/sipsn.h"
#include "siptp/send/siptp_own_via.h"
#include "siptp/send/siptp_send_filter.h"
#include "tr/tr.h"

struct SiptpFlowSendJob : pb::Object<SiptpFlowSendJob, siptp___sort_SIPTP___FLOW_SEND_JOB> {
    Ref<TrStream> trace;
    Ref<SipsnMessage> message;
    Ref<SiptpLocation> location;
    Ref<PbString> branch;
    Ref<PbVector> sendFilters;

    Ref<PbMonitor> monitor = pbMonitorCreate();
    pb::Latch end;
    int64_t sendResult PB_GUARDED_BY(monitor) = -1;
    Ref<PbBuffer> sentMessage PB_GUARDED_BY(monitor);

    void finish(int64_t result, PbBuffer* optionalBytes) {
        pb::Guard guard(monitor);
        PB_CHECK_AS("!pbSignalAsserted( job->extEndSignal )", !end.isSet());
        sendResult = result;
        sentMessage = optionalBytes;
        tr::set(trace, "siptpSendResult", siptp___FlowSendResultToString(result));
        end.set();
    }
};

PB_DEFINE_TYPE(SiptpFlowSendJob, siptp___FlowSendJob, siptp, SIPTP___FLOW_SEND_JOB);

New<SiptpFlowSendJob> siptp___FlowSendJobCreate(SipsnMessage* msg, SiptpLocation* optionalLocation,
                                                PbString* optionalBranch, PbVector* optionalSendFilters,
                                                TrAnchor* optionalAnchor) {
    PB_CHECK( msg );
    PB_CHECK( !optionalBranch || sipsnBranchOk( optionalBranch ) );
    PB_CHECK( !optionalSendFilters || pbVectorContainsOnly( optionalSendFilters, siptpSendFilterSort() ) );
    Ref<SiptpFlowSendJob> job = pb::make<SiptpFlowSendJob>();
    job->trace = tr::stream("SIPTP___FLOW_SEND_JOB", optionalAnchor);
    job->message = msg;
    job->location = optionalLocation;
    job->branch = optionalBranch;
    job->sendFilters = optionalSendFilters;
    return job;
}

void siptp___FlowSendJobTraceCompleteAnchor(SiptpFlowSendJob* job, TrAnchor* anchor) {
    PB_CHECK( job );
    trAnchorComplete(anchor, job->trace);
}

PB_GET(siptp___FlowSendJob, job, Message, message);
PB_GET(siptp___FlowSendJob, job, Location, location);
PB_HAS(siptp___FlowSendJob, job, Location, location);
PB_GET(siptp___FlowSendJob, job, Branch, branch);
PB_HAS(siptp___FlowSendJob, job, Branch, branch);
PB_GET(siptp___FlowSendJob, job, SendFilters, sendFilters);
PB_HAS(siptp___FlowSendJob, job, SendFilters, sendFilters);

static bool passesFilters(SiptpFlowSendJob* job, Ref<SipsnMessage>* message) {
    if (!job->sendFilters) return true;
    for (SiptpSendFilter* filter : pb::elements<SiptpSendFilter>(job->sendFilters))
        if (!siptpSendFilterTryExecute(filter, message, tr::anchor(job->trace, TR_ANCHOR_USES))) return false;
    return true;
}

New<PbBuffer> siptp___FlowSendJobTryEncodeMessage(SiptpFlowSendJob* job, SiptpOptions* opt, SiptpAddress* localAddress,
                                                  PbString* localHost, PbString* optionalMaddrHost) {
    PB_CHECK( job );
    PB_CHECK( opt );
    PB_CHECK( localAddress );
    PB_CHECK( sipsnHostOk( localHost ) );
    PB_CHECK( !optionalMaddrHost || sipsnHostOk( optionalMaddrHost ) );
    siptp::OwnVia via = {opt, localAddress, localHost, optionalMaddrHost};
    Ref<SipsnMessage> message = via.addTo(job->message, job->branch);
    if (passesFilters(job, &message)) return sipsnMessageEncode(message);
    tr::line(job->trace, "[siptp___FlowSendJobTryEncodeMessage()] siptpSendFilterTryExecute(): false");
    return nullptr;
}

void siptp___FlowSendJobSetEnd(SiptpFlowSendJob* job, PbBuffer* sentMessage) {
    PB_CHECK( job );
    PB_CHECK( sentMessage );
    job->finish(SIPTP___FLOW_SEND_RESULT_SENT, sentMessage);
}

void siptp___FlowSendJobSetError(SiptpFlowSendJob* job, int64_t sendResult) {
    PB_CHECK( job );
    PB_CHECK( SIPTP___FLOW_SEND_RESULT_OK( sendResult ) );
    PB_CHECK( sendResult != SIPTP___FLOW_SEND_RESULT_SENT );
    job->finish(sendResult, nullptr);
}

PB_EVENT(siptp___FlowSendJob, job, End, end);

PB_GET_LOCKED(siptp___FlowSendJob, job, SendResult, sendResult, monitor);
PB_GET_LOCKED(siptp___FlowSendJob, job, SentMessage, sentMessage, monitor);

int siptp___FlowSendJobHasSendResult(SiptpFlowSendJob* job) { return siptp___FlowSendJobSendResult(job) != -1; }

int siptp___FlowSendJobHasSentMessage(SiptpFlowSendJob* job) {
    return siptp___FlowSendJobSendResult(job) == SIPTP___FLOW_SEND_RESULT_SENT;
}
