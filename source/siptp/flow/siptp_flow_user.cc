#include "siptp/flow/siptp_flow_user.h"
#include "tr/tr.h"

struct SiptpFlowUser : pb::Object<SiptpFlowUser, siptp___sort_SIPTP_FLOW_USER> {
    const Ref<TrStream> trace;
    const Ref<SiptpFlow> flow;

    SiptpFlowUser(SiptpFlow* flow, TrAnchor* optionalAnchor)
        : trace(tr::stream("SIPTP_FLOW_USER", optionalAnchor)), flow(flow) {
        siptp___FlowUserRegister(flow);
        siptpFlowTraceCompleteAnchor(flow, tr::anchor(trace, TR_ANCHOR_USES));
    }

    ~SiptpFlowUser() { siptp___FlowUserUnregister(flow); }
};

PB_DEFINE_TYPE(SiptpFlowUser, siptpFlowUser, siptp, SIPTP_FLOW_USER);

New<SiptpFlowUser> siptpFlowUserCreate(SiptpFlow* flow, TrAnchor* optionalAnchor) {
    PB_CHECK( flow );
    return pb::make<SiptpFlowUser>(flow, optionalAnchor);
}

void siptpFlowUserTraceCompleteAnchor(SiptpFlowUser* user, TrAnchor* anchor) {
    PB_CHECK( user );
    trAnchorComplete(anchor, user->trace);
}

New<SiptpFlow> siptpFlowUserFlow(SiptpFlowUser* user) {
    PB_CHECK( user );
    return user->flow;
}
