// Makes a pool and keeps its list: each flow once, in the order of addition. A flow that ends is taken out a moment
// later. When the last reference to the owner is released, the pool stays as it is.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "siptp/pool/siptp_pool.h"

struct SiptpFlow;

extern "C" {
PB_TYPE(SiptpPoolOwner, siptpPoolOwner, siptp, SIPTP_POOL_OWNER);
New<SiptpPoolOwner> siptpPoolOwnerCreate(TrAnchor* optionalAnchor);
void siptpPoolOwnerTraceCompleteAnchor(SiptpPoolOwner* owner, TrAnchor* anchor);
New<SiptpPool> siptpPoolOwnerPool(SiptpPoolOwner* owner);

// Add asks for one signal, at the next change of the list.
void siptpPoolOwnerUpdateAddSignalable(SiptpPoolOwner* owner, PbSignalable* signalable);
void siptpPoolOwnerUpdateDelSignalable(SiptpPoolOwner* owner, PbSignalable* signalable);

int siptpPoolOwnerHasAnyFlow(SiptpPoolOwner* owner);
int siptpPoolOwnerHasFlow(SiptpPoolOwner* owner, SiptpFlow* flow);
New<PbVector> siptpPoolOwnerFlowsVector(SiptpPoolOwner* owner);

void siptpPoolOwnerSetFlow(SiptpPoolOwner* owner, SiptpFlow* flow);  // unless it is listed or has ended
void siptpPoolOwnerDelFlow(SiptpPoolOwner* owner, SiptpFlow* flow);  // if it is listed

// These always count as a change. An element that is no flow ends the process.
void siptpPoolOwnerSetFlowsVector(SiptpPoolOwner* owner, PbVector* vec);
void siptpPoolOwnerClearFlows(SiptpPoolOwner* owner);

PB_TYPE(SiptpPoolOwnerImp, siptp___PoolOwnerImp, siptp, SIPTP___POOL_OWNER_IMP);
}
