// A monitor for state that some threads read and others change. Reading or changing, one thread is inside at a time.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbRegion, pbRegion, pb, PB_REGION);
New<PbRegion> pbRegionCreate();
void pbRegionEnterShared(PbRegion* region);
void pbRegionEnterExclusive(PbRegion* region);
void pbRegionEnter(PbRegion* region, int64_t mode);  // every mode takes the same lock
void pbRegionLeave(PbRegion* region);
}
