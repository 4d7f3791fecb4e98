/*
 * Ties the ownership of a flow to the lifetime of an object. Both ways to create one have the
 * ownership registered first and make the object afterwards, because its destructor gives the
 * ownership back without a check. The other calls pass the request on to the flow, so that nothing
 * but the flow and the trace is kept here.
 */
#include "siptp/component/siptp_flow_owner.h"
#include "pb/object/pb_record.h"
#include "siptp/component/siptp_component.h"
#include "siptp/registry/siptp_component_flows.h"
#include "tr/tr.h"

struct SiptpFlowOwner : pb::Object<SiptpFlowOwner, siptp___sort_SIPTP_FLOW_OWNER> {
    Ref<TrStream> trace;
    Ref<SiptpFlow> flow;

    // The flow has its owner registered already.
    SiptpFlowOwner(TrStream* trace, SiptpFlow* flow) : trace(trace), flow(flow) {}

    // The failing paths below return before an object exists, so a refused attempt doesn't end the
    // ownership of another.
    ~SiptpFlowOwner() { siptp___FlowOwnerUnregister(flow); }
};

PB_DEFINE_TYPE(SiptpFlowOwner, siptpFlowOwner, siptp, SIPTP_FLOW_OWNER);

New<SiptpFlowOwner> siptpFlowOwnerTryCreate(SiptpComponent* comp, SiptpLocation* location, int64_t flags,
                                            TrAnchor* optionalAnchor) {
    PB_CHECK( comp );
    PB_CHECK( location );
    Ref<TrStream> trace = tr::stream("SIPTP_FLOW_OWNER", optionalAnchor);
    Ref<SiptpComponentFlows> flows = siptp___ComponentFlows(comp);
    // The flow comes into being with its owner, so no one else can claim it before the object is
    // made.
    Ref<SiptpFlow> flow =
        siptp___ComponentFlowsTryCreateOwnedFlow(flows, location, flags, tr::anchor(trace, TR_ANCHOR_USES));
    if (!flow) {
        tr::fail(trace, "[siptpFlowOwnerTryCreate()] siptp___ComponentFlowsTryCreateOwnedFlow(): null");
        return nullptr;
    }
    siptpFlowTraceCompleteAnchor(flow, tr::anchor(trace, TR_ANCHOR_USES));
    return pb::make<SiptpFlowOwner>(trace, flow);
}

New<SiptpFlowOwner> siptpFlowOwnerTryCreateWithFlow(SiptpFlow* flow, TrAnchor* optionalAnchor) {
    PB_CHECK( flow );
    Ref<TrStream> trace = tr::stream("SIPTP_FLOW_OWNER", optionalAnchor);
    // Done before the attempt to register, so that the trace of a refusal shows which flow it was
    // about.
    siptpFlowTraceCompleteAnchor(flow, tr::anchor(trace, TR_ANCHOR_USES));
    if (!siptp___FlowOwnerTryRegister(flow)) {
        tr::fail(trace, "[siptpFlowOwnerTryCreateWithFlow()] siptp___FlowOwnerTryRegister(): false");
        return nullptr;
    }
    return pb::make<SiptpFlowOwner>(trace, flow);
}

void siptpFlowOwnerTraceCompleteAnchor(SiptpFlowOwner* owner, TrAnchor* anchor) {
    PB_CHECK( owner );
    trAnchorComplete(anchor, owner->trace);
}

PB_GET(siptpFlowOwner, owner, Flow, flow);

int64_t siptpFlowOwnerFlags(SiptpFlowOwner* owner) {
    PB_CHECK( owner );
    // Read from the flow, which holds the flags itself; that is why they outlast the owner.
    return siptpFlowFlags(owner->flow);
}

void siptpFlowOwnerSetFlags(SiptpFlowOwner* owner, int64_t flags) {
    PB_CHECK( owner );
    siptp___FlowOwnerSetFlags(owner->flow, flags);
}

void siptpFlowOwnerSetTerminateDesired(SiptpFlowOwner* owner) {
    PB_CHECK( owner );
    siptp___FlowSetTerminateDesired(owner->flow);
}

void siptpFlowOwnerTerminate(SiptpFlowOwner* owner) {
    PB_CHECK( owner );
    siptp___FlowTerminate(owner->flow);
}
