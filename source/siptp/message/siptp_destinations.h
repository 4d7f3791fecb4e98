// The flows that an outgoing message tries, in their order. Each source is asked only when all before it have failed,
// so that no message waits for a look-up that it does not need. After 32 s, when its transaction has ended, a message
// tries nothing more. The message's monitor guards it.
//
// A message that is too large for UDP first goes to the other flows that are queued, then to TCP for 2 s at most, and
// then by UDP all the same: many peers have no TCP port, and behind a NAT nobody refuses (RFC 3261, 18.1.1).
#pragma once
#include <list>
#include <vector>
#include "siptp/locate/siptp_host_search.h"
#include "siptp/location/siptp_top_via.h"
#include "siptp/message/siptp_message_destination.h"
#include "siptp/registry/siptp_registry.h"

struct PbVector;
struct SipsnMessage;
struct SiptpComponent;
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
    enum class Source { PreferredFlow, RequestFlow, Pools, KnownLocation, Host, None };

    using List = std::list<Ref<SiptpMessageDestination>>;

    const SendOrder& order;
    const Ref<TrStream>& trace;  // may be null
    LazyProcess& process;
    const int64_t deadline = pbIntAddSaturating(pbTimestamp(), stuckTime);

    Source source = Source::PreferredFlow;
    List queued;
    FlowUse newFlowUse;                // keeps the flow that was last made for this message open until its turn
    Ref<SiptpLocation> viaLocation;    // of a response, when it has been tried
    std::unique_ptr<HostSearch> host;  // the next hop of a request, or the sender of the one that is answered
    std::vector<Ref<SiptpAddress>> retriedAddresses;

    List tooLarge;                           // the UDP flows that would have to exceed the options' limits
    bool hasTriedTcp = false;                // in their place, or it must not be tried
    int64_t tcpDeadline = -1;                // -1 until it is tried
    std::unique_ptr<HostSearch> tcpService;  // of the next hop

    std::optional<Source> askSource();
    InEndpoint asker() const;
    void queue(SiptpFlow* flow, SiptpLocation* optionalLocation = nullptr);
    List acquire(SiptpAddress* address, SiptpLocation* optionalLocation, int64_t timeToOpen = timeToConnect);
    void queueFlowsTo(SiptpLocation* location);
    void takeRequestFlow();
    void takePools();
    Source takeKnownLocation();
    void takeViaLocation();
    void takeMaddr(const TopVia& via);
    std::optional<Source> takeNextOfHost();
    bool findHost();
    Source giveUp(const char* text);
    bool tryTcp();
    void queueTcpTo(SiptpAddress* address);

public:
    Destinations(const SendOrder& order, const Ref<TrStream>& trace, LazyProcess& process)
        : order(order), trace(trace), process(process) {}

    // Null when there is none now. Unless they are exhausted, the process runs when it is worth asking again.
    Ref<SiptpMessageDestination> next();

    bool areExhausted() const { return source == Source::None && queued.empty() && tooLarge.empty(); }

    // Replaces a flow that has worked before, once for each address, if a location has led to it, or if it is the
    // preferred one and a UDP flow of this component: that may only have made room for another. It is not replaced when
    // it was closed for idleness and the program does not hold it.
    void replaceFailedFlow(SiptpFlow* failed, SiptpLocation* optionalLocation);

    // Whether the options limit the size of a datagram. They do so only while the message may go by TCP instead.
    bool isSizeLimited() const { return !hasTriedTcp && mayGoByTcp(order.message, order.options); }

    // For a flow whose datagram would have been too large.
    void postpone(SiptpFlow* udpFlow, SiptpLocation* optionalLocation);

    // Called at the message's end, from which on it uses only the flows that it was given and the one that carried it.
    void releaseNewFlow() { newFlowUse = {}; }
};
}  // namespace siptp
