#include "siptp/locate/siptp_locator.h"
#include "pb/pb.h"
#include "siptp/component/siptp_component.h"
#include "siptp/location/siptp_locate_filter.h"
#include "tr/tr.h"

namespace siptp {
Locator::Locator(const char* name, SiptpComponent* component, TrAnchor* optionalAnchor, LazyProcess process)
    : trace(tr::stream(name, optionalAnchor)), component(component), process(std::move(process)) {
    siptpComponentTraceCompleteAnchor(component, tr::anchor(trace, TR_ANCHOR_USES));
}

void Locator::search(const HostQuestion& question, Ref<PbVector> knownLocations) {
    found = std::move(knownLocations);
    hostSearch.emplace(component, question, process, trace);
    advance();
}

void Locator::advance() {
    if (!hostSearch->hasNetwork()) return fail();
    while (std::optional<Ref<SiptpLocation>> location = hostSearch->next()) {
        if (!*location) return succeed();
        pbVectorAppendObj(&found, siptpLocationObj(*location));
    }
}

void Locator::succeed() {
    siptp___LocateFilterDuplicates(&found);
    if (trSystemAcceptsMessages()) tr::set(trace, "siptpLocateLocations", pb::storeEach(found, siptpLocationStore));
    end.set();
    process.halt();
}

void Locator::fail() {
    error.set();
    end.set();
    process.halt();
}

void Locator::run() {
    pb::Guard guard(monitor);
    if (!isHalted && !end.isSet()) advance();
}

New<PbVector> Locator::locations() {
    pb::Guard guard(monitor);
    if (!end.isSet() || error.isSet()) return nullptr;
    return found;
}

void Locator::halt(const char* text) {
    pb::Guard guard(monitor);
    tr::line(trace, text);
    isHalted = true;
    process.halt();
}
}  // namespace siptp
