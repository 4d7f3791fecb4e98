// Pools in the order in which an outgoing message tries their flows. It is a value: any thread may read it, and a
// setter first replaces the caller's reference by a copy when others hold the group too. A null argument, an index
// outside the list and an element that is no pool end the process.
#pragma once
#include "siptp/pool/siptp_pool.h"

extern "C" {
PB_TYPE(SiptpPoolGroup, siptpPoolGroup, siptp, SIPTP_POOL_GROUP);
New<SiptpPoolGroup> siptpPoolGroupCreate();  // empty and not exclusive
New<SiptpPoolGroup> siptpPoolGroupCreateFrom(SiptpPoolGroup* source);

// With an exclusive group, a message that none of its flows can carry fails and is not located.
int siptpPoolGroupExclusive(SiptpPoolGroup* group);
void siptpPoolGroupSetExclusive(Ref<SiptpPoolGroup>* group, int exclusive);

New<PbVector> siptpPoolGroupPoolsVector(SiptpPoolGroup* group);
void siptpPoolGroupSetPoolsVector(Ref<SiptpPoolGroup>* group, PbVector* vec);
int64_t siptpPoolGroupPoolsLength(SiptpPoolGroup* group);
New<SiptpPool> siptpPoolGroupPoolAt(SiptpPoolGroup* group, int64_t index);
void siptpPoolGroupSetPoolAt(Ref<SiptpPoolGroup>* group, int64_t index, SiptpPool* pool);
void siptpPoolGroupDelPoolAt(Ref<SiptpPoolGroup>* group, int64_t index);
void siptpPoolGroupPrependPool(Ref<SiptpPoolGroup>* group, SiptpPool* pool);
void siptpPoolGroupAppendPool(Ref<SiptpPoolGroup>* group, SiptpPool* pool);
void siptpPoolGroupInsertPool(Ref<SiptpPoolGroup>* group, int64_t index, SiptpPool* pool);
}
