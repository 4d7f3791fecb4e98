// No lock of this module is taken inside the region.
#include "siptp/pool/siptp_pool.h"
#include "pb/pb.h"
#include "siptp/flow/siptp_flow.h"
#include "tr/tr.h"

struct SiptpPool : pb::Object<SiptpPool, siptp___sort_SIPTP_POOL> {
    Ref<TrStream> trace;
    Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(region) = pbSignalCreate();
    Ref<PbVector> flows PB_GUARDED_BY(region) = pbVectorCreate();

    // Linked to the flows that are listed now. Null when nobody listened to the last change.
    Ref<TrStream> flowsTrace PB_GUARDED_BY(region);

    explicit SiptpPool(TrAnchor* optionalAnchor) : trace(tr::stream("SIPTP_POOL", optionalAnchor)) {}
};

PB_DEFINE_TYPE(SiptpPool, siptpPool, siptp, SIPTP_POOL);

New<SiptpPool> siptpPoolCreate(TrAnchor* optionalAnchor) { return pb::make<SiptpPool>(optionalAnchor); }

void siptpPoolTraceCompleteAnchor(SiptpPool* pool, TrAnchor* anchor) {
    PB_CHECK( pool );
    trAnchorComplete(anchor, pool->trace);
}

PB_GET_LOCKED(siptpPool, pool, FlowsVector, flows, region);
PB_UPDATE(siptpPool, pool, Update, updateSignal, region);

void siptp___PoolSetFlowsVector(SiptpPool* pool, PbVector* vec) {
    PB_CHECK( pool );
    PB_CHECK( pbVectorContainsOnly( vec, siptpFlowSort() ) );
    Ref<TrStream> flowsTrace;
    if (trSystemAcceptsMessages()) {
        flowsTrace = tr::stream("siptp___PoolSetFlowsVector()", tr::anchor(pool->trace, TR_ANCHOR_USES));
        for (SiptpFlow* flow : pb::elements<SiptpFlow>(vec))
            siptpFlowTraceCompleteAnchor(flow, tr::anchor(flowsTrace, TR_ANCHOR_USES));
    }

    pb::Guard guard(pool->region);
    pb::replace(pool->flows, vec);
    pb::replace(pool->flowsTrace, flowsTrace);
    pb::renew(pool->updateSignal);
}
