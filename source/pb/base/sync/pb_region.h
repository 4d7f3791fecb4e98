// A lock for state that some threads read and others change. Readers enter it shared and writers exclusively, but both
// take the same lock: one thread is inside at a time.
//
// Otherwise it is like a monitor (pb_monitor.h). These abort the program: a null region, entering one that the thread
// holds already in either way, leaving one that it does not hold, and freeing one while holding it.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbRegion, pbRegion, pb, PB_REGION);
New<PbRegion> pbRegionCreate();
void pbRegionEnterShared(PbRegion* region);
void pbRegionEnterExclusive(PbRegion* region);
void pbRegionEnter(PbRegion* region, int64_t mode);  // the mode is ignored
void pbRegionLeave(PbRegion* region);
}
