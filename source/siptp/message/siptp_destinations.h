// The flows that an outgoing message tries, in their order. Each source is asked only when all before it have failed,
// so that no message waits for a look-up that it does not need. The message's monitor guards it.
#pragma once
#include <list>
#include <vector>
#include "siptp/base/siptp_lazy_process.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "siptp/location/siptp_location.h"
#include "siptp/message/siptp_message_destination.h"

struct PbVector;
struct SipsnMessage;
struct SiptpComponent;
struct SiptpLocateRequest;
struct SiptpLocateResponse;
struct SiptpOptions;
struct SiptpPoolGroup;
struct TrStream;

namespace siptp {
// What the creator of an outgoing message has asked for. All behind the flag may be null.
struct SendOrder {
    Ref<SiptpComponent> component;
    Ref<SiptpOptions> options;
    Ref<SipsnMessage> message;
    bool isStrictRouting;
    Ref<SiptpFlow> preferredFlow;
    Ref<SiptpFlow> requestFlow;
    Ref<SiptpPoolGroup> poolGroup;
    Ref<SiptpLocation> preferredLocation;
    Ref<PbString> branch;
    Ref<PbVector> sendFilters;
};

class Destinations {
    // The source that is to be asked next.
    enum class Source { PreferredFlow, RequestFlow, Pools, KnownLocation, Locator, Locations, None };

    using List = std::list<Ref<SiptpMessageDestination>>;

    const SendOrder& order;
    const Ref<TrStream>& trace;  // may be null
    LazyProcess& process;

    Source source = Source::PreferredFlow;
    List queued;
    FlowUse newFlowUse;              // keeps the flow that was last made for this message open until its turn
    Ref<SiptpLocation> viaLocation;  // of a response, when it has been tried ahead of the locator
    Ref<SiptpLocateRequest> requestLocator;
    Ref<SiptpLocateResponse> responseLocator;
    Ref<PbVector> locations;  // those that are left
    std::vector<Ref<SiptpAddress>> retriedAddresses;
    std::vector<Ref<SiptpAddress>> divertedAddresses;

    std::optional<Source> askSource();
    void queue(SiptpFlow* flow, SiptpLocation* optionalLocation = nullptr);
    List acquire(SiptpAddress* address, SiptpLocation* optionalLocation, bool replacesDatagram = false);
    void queueFlowsTo(SiptpLocation* location);
    void takeRequestFlow();
    void takePools();
    Source takeKnownLocation();
    void takeViaLocation();
    std::optional<Source> locateRequest();
    std::optional<Source> locateResponse();
    Source takeLocatorResult(Ref<PbVector> optionalLocations, const char* failure);
    Source takeNextLocation();
    Source giveUp(const char* text);

public:
    Destinations(const SendOrder& order, const Ref<TrStream>& trace, LazyProcess& process)
        : order(order), trace(trace), process(process) {}

    // Null when there is none now. Unless they are exhausted, the process runs when it is worth asking again.
    Ref<SiptpMessageDestination> next();

    bool areExhausted() const { return source == Source::None && queued.empty(); }

    // A flow that a location has led to and that broke after it had worked is replaced, once for each address.
    void replaceFailedFlow(SiptpFlow* failed, SiptpLocation* optionalLocation);

    // For a message that is too large for UDP: the same address and port by TCP, behind the flows that are queued
    // already. Many peers have no TCP port, so behind that comes the same flow again (RFC 3261, 18.1.1).
    void divertToTcp(SiptpFlow* udpFlow, SiptpLocation* optionalLocation);

    bool hasDiverted(SiptpFlow* flow) const;

    // Called at the message's end, from which on it uses only the flows that it was given and the one that carried it.
    void releaseNewFlow() { newFlowUse = {}; }
};
}  // namespace siptp
