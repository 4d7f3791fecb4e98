// Inside the region of the implementation, the pool's region and the monitors of flows are entered.
#include "siptp/pool/siptp_pool_owner.h"
#include <unordered_set>
#include "pb/pb.h"
#include "siptp/flow/siptp_flow.h"
#include "tr/tr.h"

static void dropEndedFlows(PbObj* argument);

struct SiptpPoolOwnerImp : pb::Object<SiptpPoolOwnerImp, siptp___sort_SIPTP___POOL_OWNER_IMP> {
    Ref<TrStream> trace;
    Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, dropEndedFlows, this, "siptp___PoolOwnerImpProcessFunc");
    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);  // on the end of each listed flow
    Ref<PbRegion> region = pbRegionCreate();
    Ref<SiptpPool> pool = siptpPoolCreate(tr::anchor(trace, TR_ANCHOR_USES));
    Ref<PbSignal> updateSignal PB_GUARDED_BY(region) = pbSignalCreate();
    Ref<PbVector> flows PB_GUARDED_BY(region) = pbVectorCreate();  // shared with the pool, which lets go of a flow last
    std::unordered_set<SiptpFlow*> listed PB_GUARDED_BY(region);

    explicit SiptpPoolOwnerImp(TrAnchor* optionalAnchor) : trace(tr::stream("SIPTP_POOL_OWNER", optionalAnchor)) {}

    ~SiptpPoolOwnerImp() {
        for (SiptpFlow* flow : listed) siptpFlowEndDelSignalable(flow, signalable);
    }

    bool tryAdd(SiptpFlow* flow) PB_REQUIRES(region) {
        if (!listed.insert(flow).second) return false;
        pbVectorAppendObj(&flows, siptpFlowObj(flow));
        siptpFlowEndAddSignalable(flow, signalable);
        return true;
    }

    // Returns whether there was such a flow.
    bool removeIf(auto isToGo) PB_REQUIRES(region) {
        size_t countBefore = listed.size();
        Ref<PbVector> kept = pbVectorCreate();
        for (SiptpFlow* flow : pb::elements<SiptpFlow>(flows)) {
            if (isToGo(flow)) {
                listed.erase(flow);
                siptpFlowEndDelSignalable(flow, signalable);
            } else {
                pbVectorAppendObj(&kept, siptpFlowObj(flow));
            }
        }
        pb::replace(flows, kept);
        return listed.size() < countBefore;
    }

    void publish() PB_REQUIRES(region) {
        siptp___PoolSetFlowsVector(pool, flows);
        pb::renew(updateSignal);
    }
};

PB_DEFINE_TYPE(SiptpPoolOwnerImp, siptp___PoolOwnerImp, siptp, SIPTP___POOL_OWNER_IMP);

static void dropEndedFlows(PbObj* argument) {
    SiptpPoolOwnerImp* imp = siptp___PoolOwnerImpFrom(argument);
    pb::Guard guard(imp->region);
    if (pbProcessHalted(imp->process)) return;
    if (imp->removeIf(siptpFlowEnd)) imp->publish();
}

struct SiptpPoolOwner : pb::Object<SiptpPoolOwner, siptp___sort_SIPTP_POOL_OWNER> {
    Ref<SiptpPoolOwnerImp> imp;

    explicit SiptpPoolOwner(TrAnchor* optionalAnchor) : imp(pb::make<SiptpPoolOwnerImp>(optionalAnchor)) {}

    ~SiptpPoolOwner() {
        pb::Guard guard(imp->region);
        pbProcessHalt(imp->process);
        tr::line(imp->trace, "[siptp___PoolOwnerImpHalt()]");
    }
};

PB_DEFINE_TYPE(SiptpPoolOwner, siptpPoolOwner, siptp, SIPTP_POOL_OWNER);

New<SiptpPoolOwner> siptpPoolOwnerCreate(TrAnchor* optionalAnchor) { return pb::make<SiptpPoolOwner>(optionalAnchor); }

void siptpPoolOwnerTraceCompleteAnchor(SiptpPoolOwner* owner, TrAnchor* anchor) {
    PB_CHECK( owner );
    trAnchorComplete(anchor, owner->imp->trace);
}

New<SiptpPool> siptpPoolOwnerPool(SiptpPoolOwner* owner) {
    PB_CHECK( owner );
    return owner->imp->pool;
}

PB_UPDATE(siptpPoolOwner, owner, Update, imp->updateSignal, imp->region);

int siptpPoolOwnerHasAnyFlow(SiptpPoolOwner* owner) {
    PB_CHECK( owner );
    pb::Guard guard(owner->imp->region);
    return !owner->imp->listed.empty();
}

int siptpPoolOwnerHasFlow(SiptpPoolOwner* owner, SiptpFlow* flow) {
    PB_CHECK( owner );
    PB_CHECK( flow );
    pb::Guard guard(owner->imp->region);
    return owner->imp->listed.contains(flow);
}

New<PbVector> siptpPoolOwnerFlowsVector(SiptpPoolOwner* owner) {
    PB_CHECK( owner );
    pb::Guard guard(owner->imp->region);
    return owner->imp->flows;
}

void siptpPoolOwnerSetFlow(SiptpPoolOwner* owner, SiptpFlow* flow) {
    PB_CHECK( owner );
    PB_CHECK( flow );
    SiptpPoolOwnerImp* imp = owner->imp;
    pb::Guard guard(imp->region);
    if (!siptpFlowEnd(flow) && imp->tryAdd(flow)) imp->publish();
}

void siptpPoolOwnerDelFlow(SiptpPoolOwner* owner, SiptpFlow* flow) {
    PB_CHECK( owner );
    PB_CHECK( flow );
    SiptpPoolOwnerImp* imp = owner->imp;
    pb::Guard guard(imp->region);
    if (!imp->listed.contains(flow)) return;
    imp->removeIf([flow](SiptpFlow* other) { return other == flow; });
    imp->publish();
}

void siptpPoolOwnerSetFlowsVector(SiptpPoolOwner* owner, PbVector* vec) {
    PB_CHECK( owner );
    PB_CHECK( pbVectorContainsOnly( vec, siptpFlowSort() ) );
    SiptpPoolOwnerImp* imp = owner->imp;
    pb::Guard guard(imp->region);
    imp->removeIf([](SiptpFlow*) { return true; });
    for (SiptpFlow* flow : pb::elements<SiptpFlow>(vec)) imp->tryAdd(flow);
    imp->publish();
}

void siptpPoolOwnerClearFlows(SiptpPoolOwner* owner) { siptpPoolOwnerSetFlowsVector(owner, Ref(pbVectorCreate())); }
