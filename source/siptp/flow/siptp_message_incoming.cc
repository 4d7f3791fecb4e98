#include "siptp/flow/siptp_message_incoming.h"
#include <mutex>
#include "sipsn/sipsn.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "tr/tr.h"

struct SiptpMessageIncoming : pb::Object<SiptpMessageIncoming, siptp___sort_SIPTP_MESSAGE_INCOMING> {
    siptp::FlowUse use;
    Ref<SipsnMessage> message;
    std::once_flag traceCreation;
    Ref<TrStream> trace;  // made when it is first needed

    SiptpMessageIncoming(SiptpFlow* flow, SipsnMessage* message) : use(flow), message(message) {}

    void completeAnchor(TrAnchor* optionalAnchor) {
        std::call_once(traceCreation, [this] {
            trace = tr::stream("SIPTP_MESSAGE_INCOMING");
            siptpFlowTraceCompleteAnchor(use.flow(), tr::anchor(trace, TR_ANCHOR_USES, "siptpFlow"));
            if (trSystemAcceptsMessages()) tr::set(trace, "siptpMessage", sipsnMessageEncode(message));
        });
        trAnchorComplete(optionalAnchor, trace);
    }
};

PB_DEFINE_TYPE(SiptpMessageIncoming, siptpMessageIncoming, siptp, SIPTP_MESSAGE_INCOMING);

New<SiptpMessageIncoming> siptp___MessageIncomingCreate(SiptpFlow* flow, SipsnMessage* msg, TrAnchor* optionalAnchor) {
    PB_CHECK( flow );
    PB_CHECK( msg );
    Ref<SiptpMessageIncoming> mi = pb::make<SiptpMessageIncoming>(flow, msg);
    if (optionalAnchor || trSystemAcceptsMessages()) mi->completeAnchor(optionalAnchor);
    return mi;
}

void siptpMessageIncomingTraceCompleteAnchor(SiptpMessageIncoming* mi, TrAnchor* anchor) {
    PB_CHECK( mi );
    mi->completeAnchor(anchor);
}

New<SiptpFlow> siptpMessageIncomingFlow(SiptpMessageIncoming* mi) {
    PB_CHECK( mi );
    return mi->use.flow();
}

PB_GET(siptpMessageIncoming, mi, Message, message);
