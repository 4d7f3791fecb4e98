#include "siptp/flow/siptp_flow_user.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "tr/tr.h"

struct SiptpFlowUser : pb::Object<SiptpFlowUser, siptp___sort_SIPTP_FLOW_USER> {
    Ref<TrStream> trace;
    siptp::FlowUse use;

    SiptpFlowUser(SiptpFlow* flow, TrAnchor* optionalAnchor)
        : trace(tr::stream("SIPTP_FLOW_USER", optionalAnchor)), use(flow) {
        siptpFlowTraceCompleteAnchor(flow, tr::anchor(trace, TR_ANCHOR_USES));
    }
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
    return user->use.flow();
}
