// What the three locators share. Each does its work under its monitor: first in its creator's call, and then in a
// process, if it has to wait. Inside that monitor those of other locators are entered, and the locks of queries.
#pragma once
#include "pb/base/sync/pb_latch.h"
#include "siptp/base/siptp_lazy_process.h"

struct PbVector;
struct SiptpComponent;
struct SiptpLocateHost;
struct TrAnchor;
struct TrStream;

namespace siptp {
struct Locator {
    const Ref<TrStream> trace;
    const Ref<SiptpComponent> component;
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    pb::Latch error;  // set before the end
    pb::Latch end;
    Ref<PbVector> found PB_GUARDED_BY(monitor);
    bool isHalted PB_GUARDED_BY(monitor) = false;
    LazyProcess process;

    Locator(const char* name, SiptpComponent* component, TrAnchor* optionalAnchor, LazyProcess process);

    bool isAtWork() const PB_REQUIRES(monitor) { return !isHalted && !end.isSet(); }

    // True for null. If not, the process runs when the other has ended.
    bool hasEnded(SiptpLocateHost* optionalOther) PB_REQUIRES(monitor);

    void succeed(PbVector* locations) PB_REQUIRES(monitor);
    void fail(const char* text) PB_REQUIRES(monitor);

    New<PbVector> locations() PB_EXCLUDES(monitor);
    void halt(const char* text) PB_EXCLUDES(monitor);
};
}  // namespace siptp
