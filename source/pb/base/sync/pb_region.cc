#include "pb/base/sync/pb_region.h"
#include "pb/base/sync/pb_held_lock.h"

struct PbRegion : pb::Object<PbRegion, pb___sort_PB_REGION> {
    pb::HeldLock lock;

    ~PbRegion() { PB_CHECK_AS("!region->entered", !lock.isHeldByThisThread()); }
};

PB_DEFINE_TYPE(PbRegion, pbRegion, pb, PB_REGION);

New<PbRegion> pbRegionCreate() { return pb::make<PbRegion>(); }

void pbRegionEnterShared(PbRegion* region) { pbRegionEnterExclusive(region); }

void pbRegionEnter(PbRegion* region, int64_t) { pbRegionEnterExclusive(region); }

void pbRegionEnterExclusive(PbRegion* region) PB___LOCK_RULE(acquire_capability(region->lock)) {
    PB_CHECK( region );
    PB_CHECK_AS("!region->entered", !region->lock.isHeldByThisThread());
    region->lock.lock();
}

void pbRegionLeave(PbRegion* region) PB___LOCK_RULE(release_capability(region->lock)) {
    PB_CHECK( region );
    PB_CHECK_AS("region->entered", region->lock.isHeldByThisThread());
    region->lock.unlock();
}
