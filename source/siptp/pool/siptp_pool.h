// A list of flows that outgoing messages are to use, such as those that are registered with a peer. Only its owner
// (siptp_pool_owner.h) changes it. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct PbSignalable;
struct PbVector;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpPool, siptpPool, siptp, SIPTP_POOL);
New<SiptpPool> siptpPoolCreate(TrAnchor* optionalAnchor);  // empty, and without an owner it stays so
void siptpPoolTraceCompleteAnchor(SiptpPool* pool, TrAnchor* anchor);

New<PbVector> siptpPoolFlowsVector(SiptpPool* pool);  // as it is now: later changes don't show in it

// Add asks for one signal, at the next change.
void siptpPoolUpdateAddSignalable(SiptpPool* pool, PbSignalable* signalable);
void siptpPoolUpdateDelSignalable(SiptpPool* pool, PbSignalable* signalable);

void siptp___PoolSetFlowsVector(SiptpPool* pool, PbVector* vec);  // an element that is no flow ends the process
}
