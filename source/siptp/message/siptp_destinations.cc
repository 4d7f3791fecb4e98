#include "siptp/message/siptp_destinations.h"
#include <algorithm>
#include "in/address/in_address.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/sipsn.h"
#include "siptp/component/siptp_component.h"
#include "siptp/locate/siptp_locate_request.h"
#include "siptp/locate/siptp_locate_response.h"
#include "siptp/location/siptp_top_via.h"
#include "siptp/pool/siptp_pool_group.h"
#include "siptp/registry/siptp_registry.h"
#include "tr/tr.h"

namespace siptp {
Ref<SiptpMessageDestination> Destinations::next() {
    while (queued.empty()) {
        std::optional<Source> following = askSource();
        if (!following) return {};
        source = *following;
    }
    Ref<SiptpMessageDestination> first = std::move(queued.front());
    queued.pop_front();
    return first;
}

// Returns the source to ask next. Nothing when there is none, or when this one has to be awaited.
std::optional<Destinations::Source> Destinations::askSource() {
    switch (source) {
        case Source::PreferredFlow:
            if (order.preferredFlow) queue(order.preferredFlow);
            return Source::RequestFlow;
        case Source::RequestFlow:
            if (order.requestFlow) takeRequestFlow();
            return Source::Pools;
        case Source::Pools:
            if (order.poolGroup) takePools();
            return Source::KnownLocation;
        case Source::KnownLocation: return takeKnownLocation();
        case Source::Locator: return sipsnMessageIsRequest(order.message) ? locateRequest() : locateResponse();
        case Source::Locations: return takeNextLocation();
        case Source::None: break;
    }
    return std::nullopt;
}

void Destinations::queue(SiptpFlow* flow, SiptpLocation* optionalLocation) {
    queued.emplace_back(siptp___MessageDestinationCreate(flow, optionalLocation));
}

Destinations::List Destinations::acquire(SiptpAddress* address, SiptpLocation* optionalLocation,
                                         bool replacesDatagram) {
    Ref<SiptpComponentFlows> flows = siptp___ComponentFlows(order.component);
    List acquired;
    for (SiptpFlow* flow : pb::elements<SiptpFlow>(
             flows->acquire(address, newFlowUse, tr::anchor(trace, TR_ANCHOR_USES), replacesDatagram)))
        acquired.emplace_back(siptp___MessageDestinationCreate(flow, optionalLocation));
    return acquired;
}

void Destinations::queueFlowsTo(SiptpLocation* location) {
    queued.splice(queued.end(), acquire(Ref(siptpLocationAddress(location)), location));
}

Destinations::Source Destinations::giveUp(const char* text) {
    if (trace) tr::fail(trace, text);
    return Source::None;
}

// The flows that were given.

void Destinations::takeRequestFlow() {
    if (sipbnTransportIsReliable(siptpFlowTransport(order.requestFlow)) ||
        siptpOptionsFlags(order.options) & SIPTP_FLAG_RESPONSE_REQUEST_FLOW_UNRELIABLE)
        queue(order.requestFlow);
}

void Destinations::takePools() {
    for (SiptpPool* pool : pb::elements<SiptpPool>(siptpPoolGroupPoolsVector(order.poolGroup)))
        for (SiptpFlow* flow : pb::elements<SiptpFlow>(siptpPoolFlowsVector(pool))) queue(flow);
}

static bool isBoundToPools(const SendOrder& order) {
    return order.poolGroup && siptpPoolGroupExclusive(order.poolGroup);
}

// The locations that need no look-up.

Destinations::Source Destinations::takeKnownLocation() {
    if (isBoundToPools(order))
        return giveUp("[siptp___MessageOutgoingImpStateAcquire()] siptpPoolGroupExclusive(): true");
    if (order.preferredLocation) {
        queueFlowsTo(order.preferredLocation);
        return Source::Locations;
    }
    if (sipsnMessageIsResponse(order.message)) takeViaLocation();
    return Source::Locator;
}

// Whether the registry would give this very flow for a UDP endpoint. The flows of a former channel don't count, and
// their termination is desired.
static bool isRegisteredFor(SiptpFlow* optionalFlow, const InEndpoint& endpoint, SiptpComponent* component) {
    if (!optionalFlow) return false;
    SiptpFlowImp* imp = optionalFlow->imp;
    if (!imp->isUdp() || imp->remoteEndpoint != endpoint || !imp->isAcquirable() || imp->terminateDesired.isSet())
        return false;
    return imp->context == Ref(siptp___ComponentFlows(component))->context;
}

// Null when the maddr is a name, or an address of another IP version than ours.
static Ref<SiptpLocation> numericMaddrLocation(const TopVia& via, SiptpComponent* component) {
    Ref<InAddress> maddr = inAddressTryCreateFromHost(Ref(pb::string(via.view.maddr)));
    Ref<InAddress> own = networkOf(component).address;
    if (!maddr || !own || inAddressVersion(maddr) != inAddressVersion(own)) return {};
    return siptpLocationCreate(Ref(siptpAddressCreate(via.transport, maddr, via.port())));
}

// The response locator would put this location first, but only after looking up a name that a stranger has chosen.
void Destinations::takeViaLocation() {
    TopVia via(order.message);
    if (via.transport == SIPBN_TRANSPORT_INVALID) return;
    if (via.followsMaddr()) {
        viaLocation = numericMaddrLocation(via, order.component);
        if (viaLocation) queueFlowsTo(viaLocation);
        return;
    }

    std::optional<InEndpoint> received = via.source(order.options);
    if (!received) return;

    if (via.transport == SIPBN_TRANSPORT_UDP && isRegisteredFor(order.requestFlow, *received, order.component)) {
        viaLocation = siptpLocationCreate(order.requestFlow->imp->remoteAddress);
        queue(order.requestFlow, viaLocation);
    } else {
        viaLocation = via.sourceLocation(order.options);
        queueFlowsTo(viaLocation);
    }
}

// The locations of the next hop.

std::optional<Destinations::Source> Destinations::locateRequest() {
    if (!requestLocator) {
        int64_t flags = order.isStrictRouting ? SIPTP_LOCATE_FLAG_STRICT_ROUTING : 0;
        requestLocator = siptpLocateRequestCreate(order.component, order.message, flags,
                                                  tr::anchor(trace, TR_ANCHOR_USES, "siptpLocateRequest"));
    }
    if (!siptpLocateRequestEnd(requestLocator)) {
        siptpLocateRequestEndAddSignalable(requestLocator, process.signalable());
        return std::nullopt;
    }
    return takeLocatorResult(siptpLocateRequestLocations(requestLocator),
                             "[siptp___MessageOutgoingImpStateAcquire()] siptpLocateRequestError(): true");
}

std::optional<Destinations::Source> Destinations::locateResponse() {
    if (!responseLocator)
        responseLocator = siptpLocateResponseCreate(order.component, order.message,
                                                    tr::anchor(trace, TR_ANCHOR_USES, "siptpLocateResponse"));
    if (!siptpLocateResponseEnd(responseLocator)) {
        siptpLocateResponseEndAddSignalable(responseLocator, process.signalable());
        return std::nullopt;
    }
    return takeLocatorResult(siptpLocateResponseLocations(responseLocator),
                             "[siptp___MessageOutgoingImpStateAcquire()] siptpLocateResponseError(): true");
}

Destinations::Source Destinations::takeLocatorResult(Ref<PbVector> optionalLocations, const char* failure) {
    if (!optionalLocations) return giveUp(failure);
    locations = std::move(optionalLocations);
    return Source::Locations;
}

// The location from the Via has been tried, unless the locator has found more names that its peer may show.
Destinations::Source Destinations::takeNextLocation() {
    if (!locations || pbVectorLength(locations) == 0)
        return giveUp("[siptp___MessageOutgoingImpStateAcquire()] Destinations exhausted.");
    Ref<SiptpLocation> location = pb::from<SiptpLocation>(pbVectorUnshift(&locations));
    if ((location <=> viaLocation) != 0) queueFlowsTo(location);
    return Source::Locations;
}

// Second chances.

static bool contains(const std::vector<Ref<SiptpAddress>>& addresses, SiptpAddress* address) {
    return std::ranges::any_of(addresses, [&](SiptpAddress* other) { return siptpAddressEquals(other, address); });
}

void Destinations::replaceFailedFlow(SiptpFlow* failed, SiptpLocation* optionalLocation) {
    bool isLocated = source > Source::KnownLocation;
    if (!isLocated || !siptpFlowActive(failed) || siptpFlowType(failed) == SIPTP_FLOW_TYPE_INCOMING) return;
    if (siptpOptionsFlags(order.options) & SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY) return;

    Ref<SiptpAddress> address = siptpFlowRemoteAddress(failed);
    if (contains(retriedAddresses, address)) return;
    retriedAddresses.push_back(address);

    if (trace) tr::line(trace, "[siptp___MessageOutgoingImpStateSend()] siptpFlowActive(): true, retrying");
    queued.splice(queued.begin(), acquire(address, optionalLocation));
}

void Destinations::divertToTcp(SiptpFlow* udpFlow, SiptpLocation* optionalLocation) {
    if (isBoundToPools(order) || !mayDivertToTcp(order.message, order.options) || hasDiverted(udpFlow)) return;
    Ref<SiptpAddress> address = siptpFlowRemoteAddress(udpFlow);
    divertedAddresses.push_back(address);
    siptpAddressSetTransport(&address, SIPBN_TRANSPORT_TCP);
    queued.splice(queued.end(), acquire(address, nullptr, true));
    queue(udpFlow, optionalLocation);
}

bool Destinations::hasDiverted(SiptpFlow* flow) const { return contains(divertedAddresses, flow->imp->remoteAddress); }
}  // namespace siptp
