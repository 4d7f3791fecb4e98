// An outgoing message tries one destination after the other. It does so in its creator's call for as long as it need
// not wait; only then does it get a process, which holds it until the end.
//
// The monitor is held while the message works. It is the outermost lock of this module: inside it any other may be
// taken, but never that of another message.
#include "siptp/message/siptp_message_outgoing.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/sipsn.h"
#include "siptp/component/siptp_component.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "siptp/message/siptp_destinations.h"
#include "siptp/message/siptp_product_headers.h"
#include "siptp/send/siptp_send_filter.h"
#include "tr/tr.h"

static void runMessage(PbObj* argument);
static void takeOrderBack(PbObj* argument);

struct SiptpMessageOutgoingImp : pb::Object<SiptpMessageOutgoingImp, siptp___sort_SIPTP___MESSAGE_OUTGOING_IMP> {
    const siptp::SendOrder order;
    const siptp::FlowUse preferredFlowUse{order.preferredFlow};
    const siptp::FlowUse requestFlowUse{order.requestFlow};

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    pb::Latch error;  // set before the end
    pb::Latch end;
    Ref<TrStream> trace PB_GUARDED_BY(monitor);  // null until somebody wants it
    siptp::LazyProcess process{runMessage, this, "siptp___MessageOutgoingImpProcessFunc"};
    siptp::Destinations destinations PB_GUARDED_BY(monitor){order, trace, process};

    // The attempt that is going on, or that has succeeded.
    enum class Attempt : uint8_t {
        None,      // no flow is being tried
        AtSender,  // which has the write order, and gives it back with takeOrderBack
        AtJob,     // which tells when the flow is done with the message
        Over,      // the write order has the result
    };
    Attempt attempt PB_GUARDED_BY(monitor) = Attempt::None;
    siptp::FlowUse flowUse PB_GUARDED_BY(monitor);
    Ref<SiptpLocation> location PB_GUARDED_BY(monitor);
    siptp::WriteOrder writeOrder PB_GUARDED_BY(monitor) = {this, takeOrderBack, order.message, nullptr, order.branch};

    explicit SiptpMessageOutgoingImp(siptp::SendOrder* given) : order(std::move(*given)) {}

    // Goes on until the message has ended or has to wait.
    void advance() PB_REQUIRES(monitor) {
        while (!end.isSet()) {
            switch (attempt) {
                case Attempt::None:
                    if (Ref<SiptpMessageDestination> destination = destinations.next()) begin(destination);
                    else if (destinations.areExhausted()) fail();
                    else return;
                    break;
                case Attempt::AtSender: return;
                case Attempt::AtJob:
                    if (!siptp___FlowSendJobEnd(writeOrder.job))
                        return siptp___FlowSendJobEndAddSignalable(writeOrder.job, process.signalable());
                    conclude(siptp___FlowSendJobSendResult(writeOrder.job));
                    break;
                case Attempt::Over: conclude(writeOrder.result); break;
            }
        }
    }

    void begin(SiptpMessageDestination* destination) PB_REQUIRES(monitor) {
        Ref<SiptpFlow> flow = siptp___MessageDestinationFlow(destination);
        flowUse = siptp::FlowUse(flow);
        location = siptp___MessageDestinationLocation(destination);
        writeOrder.optionalLocation = location;
        writeOrder.isSizeLimited = destinations.isSizeLimited();

        // Send filters are promised to run in the flow's process.
        using Sending = SiptpFlowImp::Sending;
        bool hasFilters = order.sendFilters && pbVectorLength(order.sendFilters) > 0;
        Sending sending = hasFilters ? Sending::NeedsJob : flow->imp->trySendAtOnce(writeOrder);
        if (sending == Sending::NeedsJob) {
            writeOrder.job = siptp___FlowSendJobCreate(order.message, location, order.branch, order.sendFilters,
                                                       tr::anchor(trace, TR_ANCHOR_USES));
            flow->imp->send(writeOrder.job, writeOrder.isSizeLimited);
        }
        if (sending == Sending::HandedOver) attempt = Attempt::AtSender;
        else lookAtOrder();
    }

    // A connection that could not take the whole message has left the rest to a job.
    void lookAtOrder() PB_REQUIRES(monitor) { attempt = writeOrder.job ? Attempt::AtJob : Attempt::Over; }

    void conclude(int64_t result) PB_REQUIRES(monitor) {
        if (trace) traceResult(result);
        pb::replace(writeOrder.job, nullptr);
        writeOrder.bytes = nullptr;
        if (result == SIPTP___FLOW_SEND_RESULT_SENT) return succeed();

        if (result == SIPTP___FLOW_SEND_RESULT_ERROR_FLOW) destinations.replaceFailedFlow(flowUse.flow(), location);
        if (result == SIPTP___FLOW_SEND_RESULT_ERROR_MTU) destinations.postpone(flowUse.flow(), location);
        attempt = Attempt::None;
        flowUse = {};
        location = nullptr;
        if (result == SIPTP___FLOW_SEND_RESULT_ERROR_FILTER) fail();
    }

    void succeed() PB_REQUIRES(monitor) {
        destinations.releaseNewFlow();
        end.set();
        process.halt();
    }

    void fail() PB_REQUIRES(monitor) {
        destinations.releaseNewFlow();
        error.set();
        end.set();
        process.halt();
    }

    bool hasSucceeded() const PB_REQUIRES(monitor) { return end.isSet() && flowUse.flow(); }

    void openTrace() PB_REQUIRES(monitor) {
        if (trace) return;
        trace = tr::stream("SIPTP_MESSAGE_OUTGOING");
        tr::set(trace, "siptpStrictRouting", order.isStrictRouting);
        if (order.preferredFlow)
            siptpFlowTraceCompleteAnchor(order.preferredFlow, tr::anchor(trace, TR_ANCHOR_USES, "siptpPreferredFlow"));
        if (order.requestFlow)
            siptpFlowTraceCompleteAnchor(order.requestFlow,
                                         tr::anchor(trace, TR_ANCHOR_USES, "siptpResponseRequestFlow"));
        if (order.preferredLocation)
            tr::set(trace, "siptpPreferredLocation", siptpLocationStore(order.preferredLocation));
        if (order.branch) tr::set(trace, "siptpBranch", order.branch);
        if (hasSucceeded()) traceWhereItWent();
    }

    void traceResult(int64_t result) PB_REQUIRES(monitor) {
        bool isSent = result == SIPTP___FLOW_SEND_RESULT_SENT;
        if (isSent) trStreamDelNotable(trace);
        else trStreamSetNotable(trace);
        tr::line(trace, "[siptp___MessageOutgoingImpStateSend()] siptp___FlowSendJobSendResult(): %s",
                 Ref(siptp___FlowSendResultToString(result)));
        if (!isSent) return;
        Ref<PbBuffer> bytes = writeOrder.job ? Ref(siptp___FlowSendJobSentMessage(writeOrder.job)) : writeOrder.bytes;
        tr::set(trace, "siptpMessage", bytes);
        traceWhereItWent();
    }

    void traceWhereItWent() PB_REQUIRES(monitor) {
        siptpFlowTraceCompleteAnchor(flowUse.flow(), tr::anchor(trace, TR_ANCHOR_USES, "siptpFlow"));
        if (location) tr::set(trace, "siptpLocation", siptpLocationStore(location));
    }
};

PB_DEFINE_TYPE(SiptpMessageOutgoingImp, siptp___MessageOutgoingImp, siptp, SIPTP___MESSAGE_OUTGOING_IMP);

static void runMessage(PbObj* argument) {
    SiptpMessageOutgoingImp* imp = siptp___MessageOutgoingImpFrom(argument);
    pb::Guard guard(imp->monitor);
    imp->advance();
}

static void takeOrderBack(PbObj* argument) {
    SiptpMessageOutgoingImp* imp = siptp___MessageOutgoingImpFrom(argument);
    pb::Guard guard(imp->monitor);
    imp->lookAtOrder();
    imp->advance();
}

struct SiptpMessageOutgoing : pb::Object<SiptpMessageOutgoing, siptp___sort_SIPTP_MESSAGE_OUTGOING> {
    const Ref<SiptpMessageOutgoingImp> imp;

    explicit SiptpMessageOutgoing(SiptpMessageOutgoingImp* imp) : imp(imp) {}

    // Only the holder of this handle could have given the message a stream since its creation.
    ~SiptpMessageOutgoing() {
        if (imp->trace) tr::line(imp->trace, "[siptp___MessageOutgoingImpHalt()]");
    }
};

PB_DEFINE_TYPE(SiptpMessageOutgoing, siptpMessageOutgoing, siptp, SIPTP_MESSAGE_OUTGOING);

New<SiptpMessageOutgoing> siptpMessageOutgoingCreate(SiptpComponent* comp, SipsnMessage* msg, int strictRouting,
                                                     SiptpFlow* optionalPreferredFlow,
                                                     SiptpFlow* optionalResponseRequestFlow,
                                                     SiptpPoolGroup* optionalPoolGroup,
                                                     SiptpLocation* optionalPreferredLocation, PbString* optionalBranch,
                                                     PbVector* optionalSendFilters, TrAnchor* optionalAnchor) {
    PB_CHECK( comp );
    PB_CHECK( msg );
    PB_CHECK( !strictRouting || sipsnMessageIsRequest( msg ) );
    PB_CHECK( sipsnMessageIsResponse( msg ) || !optionalResponseRequestFlow );
    PB_CHECK( !optionalBranch || sipsnBranchOk( optionalBranch ) );
    PB_CHECK( !optionalBranch || sipsnMessageIsRequest( msg ) );
    PB_CHECK( !optionalSendFilters || pbVectorContainsOnly( optionalSendFilters, siptpSendFilterSort() ) );

    Ref<SiptpOptions> options = siptpComponentOptions(comp);
    siptp::SendOrder order = {
        .component = comp,
        .options = options,
        .message = siptp::withProductHeaders(msg, options),
        .isStrictRouting = strictRouting != 0,
        .preferredFlow = optionalPreferredFlow,
        .requestFlow = optionalResponseRequestFlow,
        .poolGroup = optionalPoolGroup,
        .preferredLocation = optionalPreferredLocation,
        .branch = optionalBranch,
        .sendFilters = optionalSendFilters,
    };
    Ref<SiptpMessageOutgoingImp> imp = pb::make<SiptpMessageOutgoingImp>(&order);

    pb::Guard guard(imp->monitor);
    if (optionalAnchor || trSystemAcceptsMessages()) {
        imp->openTrace();
        trAnchorComplete(optionalAnchor, imp->trace);
    }
    imp->advance();
    return pb::make<SiptpMessageOutgoing>(imp);
}

static SiptpMessageOutgoingImp* impOf(SiptpMessageOutgoing* mo) {
    PB_CHECK( mo );
    return mo->imp;
}

void siptpMessageOutgoingTraceCompleteAnchor(SiptpMessageOutgoing* mo, TrAnchor* anchor) {
    SiptpMessageOutgoingImp* imp = impOf(mo);
    pb::Guard guard(imp->monitor);
    imp->openTrace();
    trAnchorComplete(anchor, imp->trace);
}

New<SiptpComponent> siptpMessageOutgoingComponent(SiptpMessageOutgoing* mo) { return impOf(mo)->order.component; }

New<SipsnMessage> siptpMessageOutgoingMessage(SiptpMessageOutgoing* mo) { return impOf(mo)->order.message; }

int siptpMessageOutgoingStrictRouting(SiptpMessageOutgoing* mo) { return impOf(mo)->order.isStrictRouting; }

New<SiptpFlow> siptpMessageOutgoingPreferredFlow(SiptpMessageOutgoing* mo) { return impOf(mo)->order.preferredFlow; }

int siptpMessageOutgoingHasPreferredFlow(SiptpMessageOutgoing* mo) { return impOf(mo)->order.preferredFlow != nullptr; }

New<SiptpFlow> siptpMessageOutgoingResponseRequestFlow(SiptpMessageOutgoing* mo) {
    return impOf(mo)->order.requestFlow;
}

int siptpMessageOutgoingHasResponseRequestFlow(SiptpMessageOutgoing* mo) {
    return impOf(mo)->order.requestFlow != nullptr;
}

New<SiptpPoolGroup> siptpMessageOutgoingPoolGroup(SiptpMessageOutgoing* mo) { return impOf(mo)->order.poolGroup; }

int siptpMessageOutgoingHasPoolGroup(SiptpMessageOutgoing* mo) { return impOf(mo)->order.poolGroup != nullptr; }

New<SiptpLocation> siptpMessageOutgoingPreferredLocation(SiptpMessageOutgoing* mo) {
    return impOf(mo)->order.preferredLocation;
}

int siptpMessageOutgoingHasPreferredLocation(SiptpMessageOutgoing* mo) {
    return impOf(mo)->order.preferredLocation != nullptr;
}

New<PbString> siptpMessageOutgoingBranch(SiptpMessageOutgoing* mo) { return impOf(mo)->order.branch; }

int siptpMessageOutgoingHasBranch(SiptpMessageOutgoing* mo) { return impOf(mo)->order.branch != nullptr; }

New<PbVector> siptpMessageOutgoingSendFilters(SiptpMessageOutgoing* mo) { return impOf(mo)->order.sendFilters; }

int siptpMessageOutgoingHasSendFilters(SiptpMessageOutgoing* mo) { return impOf(mo)->order.sendFilters != nullptr; }

PB_EVENT(siptpMessageOutgoing, mo, End, imp->end);
PB_EVENT(siptpMessageOutgoing, mo, Error, imp->error);

New<SiptpFlow> siptpMessageOutgoingFlow(SiptpMessageOutgoing* mo) {
    SiptpMessageOutgoingImp* imp = impOf(mo);
    pb::Guard guard(imp->monitor);
    if (!imp->hasSucceeded()) return nullptr;
    return imp->flowUse.flow();
}

New<SiptpLocation> siptpMessageOutgoingLocation(SiptpMessageOutgoing* mo) {
    SiptpMessageOutgoingImp* imp = impOf(mo);
    pb::Guard guard(imp->monitor);
    if (!imp->hasSucceeded()) return nullptr;
    return imp->location;
}

int siptpMessageOutgoingHasFlow(SiptpMessageOutgoing* mo) { return Ref(siptpMessageOutgoingFlow(mo)) != nullptr; }

int siptpMessageOutgoingHasLocation(SiptpMessageOutgoing* mo) {
    return Ref(siptpMessageOutgoingLocation(mo)) != nullptr;
}
