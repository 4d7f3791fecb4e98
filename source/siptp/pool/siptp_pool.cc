// The region guards the flows, their stream and the update signal. No lock of this module is taken inside it.
#include "siptp/pool/siptp_pool.h"
#include "pb/pb.h"
#include "siptp/base/siptp_anchors.h"
#include "siptp/flow/siptp_flow.h"

struct SiptpPool : pb::Object<SiptpPool, siptp___sort_SIPTP_POOL> {
    Ref<TrStream> trace;
    Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> updateSignal = pbSignalCreate();
    Ref<PbVector> flows = pbVectorCreate();
    Ref<TrStream> flowsTrace;  // linked to the flows that are listed now; null when nobody listened to the last change

    explicit SiptpPool(TrAnchor* optionalAnchor) : trace(siptp::createTrace("SIPTP_POOL", optionalAnchor)) {}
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
        flowsTrace = siptp::createTrace("siptp___PoolSetFlowsVector()", siptp::anchorOn(pool->trace));
        for (SiptpFlow* flow : pb::elements<SiptpFlow>(vec))
            siptpFlowTraceCompleteAnchor(flow, siptp::anchorOn(flowsTrace));
    }

    pb::Guard guard(pool->region);
    pb::replace(pool->flows, vec);
    pb::replace(pool->flowsTrace, flowsTrace);
    pb::renew(pool->updateSignal);
}
