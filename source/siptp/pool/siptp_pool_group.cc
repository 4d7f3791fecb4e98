#include "siptp/pool/siptp_pool_group.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_record.h"

struct SiptpPoolGroup : pb::Object<SiptpPoolGroup, siptp___sort_SIPTP_POOL_GROUP> {
    bool isExclusive = false;
    Ref<PbVector> pools = pbVectorCreate();
};

PB_DEFINE_TYPE(SiptpPoolGroup, siptpPoolGroup, siptp, SIPTP_POOL_GROUP);

New<SiptpPoolGroup> siptpPoolGroupCreate() { return pb::make<SiptpPoolGroup>(); }

New<SiptpPoolGroup> siptpPoolGroupCreateFrom(SiptpPoolGroup* source) {
    PB_CHECK( source );
    return pb::make<SiptpPoolGroup>(*source);
}

PB_FIELD(siptpPoolGroup, group, Exclusive, isExclusive, exclusive);
PB_FIELD(siptpPoolGroup, group, PoolsVector, pools, vec, pbVectorContainsOnly( vec, siptpPoolSort() ));

int64_t siptpPoolGroupPoolsLength(SiptpPoolGroup* group) {
    PB_CHECK( group );
    return pbVectorLength(group->pools);
}

New<SiptpPool> siptpPoolGroupPoolAt(SiptpPoolGroup* group, int64_t index) {
    PB_CHECK( group );
    return pb::from<SiptpPool>(pbVectorObjAt(group->pools, index));
}

void siptpPoolGroupSetPoolAt(Ref<SiptpPoolGroup>* group, int64_t index, SiptpPool* pool) {
    PB_CHECK( pool );
    pbVectorSetObjAt(&PB_EDIT( group ).pools, index, siptpPoolObj(pool));
}

void siptpPoolGroupDelPoolAt(Ref<SiptpPoolGroup>* group, int64_t index) {
    pbVectorDelAt(&PB_EDIT( group ).pools, index);
}

void siptpPoolGroupPrependPool(Ref<SiptpPoolGroup>* group, SiptpPool* pool) {
    siptpPoolGroupInsertPool(group, 0, pool);
}

void siptpPoolGroupAppendPool(Ref<SiptpPoolGroup>* group, SiptpPool* pool) {
    PB_CHECK( pool );
    pbVectorAppendObj(&PB_EDIT( group ).pools, siptpPoolObj(pool));
}

void siptpPoolGroupInsertPool(Ref<SiptpPoolGroup>* group, int64_t index, SiptpPool* pool) {
    PB_CHECK( pool );
    pbVectorInsertObj(&PB_EDIT( group ).pools, index, siptpPoolObj(pool));
}
