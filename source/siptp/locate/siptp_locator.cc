#include "siptp/locate/siptp_locator.h"
#include "pb/pb.h"
#include "siptp/component/siptp_component.h"
#include "siptp/locate/siptp_locate_host.h"
#include "siptp/location/siptp_location.h"
#include "tr/tr.h"

namespace siptp {
Locator::Locator(const char* name, SiptpComponent* component, TrAnchor* optionalAnchor, LazyProcess process)
    : trace(tr::stream(name, optionalAnchor)), component(component), process(std::move(process)) {
    siptpComponentTraceCompleteAnchor(component, tr::anchor(trace, TR_ANCHOR_USES));
}

bool Locator::hasEnded(SiptpLocateHost* optionalOther) {
    if (!optionalOther || siptpLocateHostEnd(optionalOther)) return true;
    siptpLocateHostEndAddSignalable(optionalOther, process.signalable());
    return false;
}

void Locator::succeed(PbVector* locations) {
    if (trSystemAcceptsMessages()) tr::set(trace, "siptpLocateLocations", pb::storeEach(locations, siptpLocationStore));
    found = locations;
    end.set();
    process.halt();
}

void Locator::fail(const char* text) {
    tr::fail(trace, text);
    error.set();
    end.set();
    process.halt();
}

New<PbVector> Locator::locations() {
    pb::Guard guard(monitor);
    return found;
}

void Locator::halt(const char* text) {
    pb::Guard guard(monitor);
    tr::line(trace, text);
    isHalted = true;
    process.halt();
}
}  // namespace siptp
