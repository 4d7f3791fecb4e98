// What the three locators share. Each searches for a host under its monitor: first in its creator's call, and then in a
// process, if it has to wait. Inside that monitor the locks of the registry and of queries are taken.
#pragma once
#include "pb/base/sync/pb_latch.h"
#include "siptp/locate/siptp_host_search.h"

struct PbVector;
struct TrAnchor;

namespace siptp {
struct Locator {
    const Ref<TrStream> trace;
    const Ref<SiptpComponent> component;
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    pb::Latch error;  // set before the end
    pb::Latch end;

    Locator(const char* name, SiptpComponent* component, TrAnchor* optionalAnchor, LazyProcess process);

    // Looks for the host, whose locations come behind those that are known already.
    void search(const HostQuestion& question, Ref<PbVector> knownLocations) PB_REQUIRES(monitor);
    void fail() PB_REQUIRES(monitor);  // after telling the trace why

    void run() PB_EXCLUDES(monitor);
    New<PbVector> locations() PB_EXCLUDES(monitor);  // null before the end and after an error
    void halt(const char* text) PB_EXCLUDES(monitor);

private:
    std::optional<HostSearch> hostSearch PB_GUARDED_BY(monitor);
    Ref<PbVector> found PB_GUARDED_BY(monitor);
    bool isHalted PB_GUARDED_BY(monitor) = false;
    LazyProcess process;

    void advance() PB_REQUIRES(monitor);
    void succeed() PB_REQUIRES(monitor);
};
}  // namespace siptp
