/*
 * Keeps a Receiver for each transport component in the object table and reports how their
 * transports fare. followConfiguration brings the list up to date, and showRoundTrips and the
 * destructor work on the list as it left it.
 */
#include "sip_service.h"
#include <algorithm>
#include <cstdio>
#include "round_trips.h"

static constexpr cs::Configurable<SiptpComponent, SiptpOptions> configurable = {
    .create = siptpComponentCreate,
    .options = siptpComponentOptions,
    .setOptions = siptpComponentSetOptions,
    .defaultOptions = siptpOptionsCreate,
    .restore = siptpOptionsRestore,
    .store = siptpOptionsStore,
    .traceCompleteAnchor = siptpComponentTraceCompleteAnchor,
};

SipService::SipService() : backend(cs::createSortBackend<configurable>()) {}

SipService::~SipService() {
    // The receivers still run here, as members are destroyed after this body. The flags are added
    // to those already set, and take effect only when the options are given back to the component.
    for (const auto& receiver : receivers) {
        Ref<SiptpOptions> opt = siptpComponentOptions(receiver->component());
        siptpOptionsSetFlags(&opt, siptpOptionsFlags(opt) | SIPTP_FLAG_NO_FLOWS | SIPTP_FLAG_NO_FLOWS_TERMINATE);
        siptpComponentSetOptions(receiver->component(), opt);
    }
}

void SipService::followConfiguration() {
    // Receivers that are not moved back below are destroyed with this vector, which ends the work
    // for components that are gone.
    std::vector<std::unique_ptr<Receiver>> former = std::exchange(receivers, {});
    for (CsObjectRecord* record : pb::elements<CsObjectRecord>(csObjectTableRecordsVector())) {
        Ref<PbObj> object = csObjectRecordObject(record);
        if (pbObjSort(object) != siptpComponentSort()) continue;
        SiptpComponent* component = siptpComponentFrom(object);
        // A receiver that was moved out leaves a null pointer behind, hence the first test. A kept
        // receiver goes on without a break.
        auto kept =
            std::ranges::find_if(former, [&](const auto& each) { return each && each->component() == component; });
        receivers.push_back(kept != former.end() ? std::move(*kept) : std::make_unique<Receiver>(component));
    }
}

bool SipService::showRoundTrips() {
    std::vector<Receiver*> all;
    for (const auto& receiver : receivers) all.push_back(receiver.get());
    std::vector<RoundTrip> rows = makeRoundTrips(all);
    if (rows.empty()) printf("  nothing listens: no transport is configured\n");
    // No rows count as a failure too.
    bool areAllGood = !rows.empty();
    for (const RoundTrip& row : rows) {
        printf("  %-4s %s  ", row.transport.c_str(), row.address.c_str());
        if (row.milliseconds) printf("200 OK in %.1f ms\n", *row.milliseconds);
        else printf("failed\n       %s\n", row.failure.c_str());
        areAllGood = areAllGood && row.milliseconds;
    }
    return areAllGood;
}
