// Finds two sockets on neighbouring ports, the even one for RTP and the odd one for RTCP: TCP listeners or UDP
// channels.
#pragma once
#include <functional>
#include <vector>
#include "in/socket/in_port_range.h"
#include "in/socket/in_socket.h"
#include "pb/base/sync/pb_monitor.h"
#include "tr/tr_anchor.h"

namespace in {
template <class Peer> struct PortPairSearch {
    // These names appear in the trace.
    const char* function;
    const char* openFunction;
    const char* rtpAnnotation;
    const char* rtcpAnnotation;

    PbMonitor* monitor;  // lets one search run at a time, so that two don't take each other's neighbours
    std::optional<PortRange> (*portRange)(InOptions* options);
    std::function<New<Peer>(int64_t optionalPort, TrAnchor* anchor)> open;  // null when it fails; -1 is any port
    InEndpoint (*localEndpoint)(Peer* peer);
    void (*traceCompleteAnchor)(Peer* peer, TrAnchor* anchor);

    // Releases what the two variables hold, and fills them if it succeeds.
    bool run(Ref<Peer>* rtp, Ref<Peer>* rtcp, InStack* stack, TrAnchor* optionalAnchor) const;

private:
    struct Pair {
        Ref<Peer> rtp;
        Ref<Peer> rtcp;
    };

    std::optional<Pair> find(const LocalSide& local, TrStream* trace) const;
    bool isOnStackAddress(Peer* peer, const LocalSide& local, TrStream* trace) const;
};

template <class Peer>
bool PortPairSearch<Peer>::run(Ref<Peer>* rtp, Ref<Peer>* rtcp, InStack* stack, TrAnchor* optionalAnchor) const {
    *rtp = nullptr;
    *rtcp = nullptr;
    Ref<TrStream> trace = tr::stream((function + std::string("()")).c_str(), optionalAnchor);

    LocalSide local;
    if (!local.tryRead(stack, trace, function)) return false;
    std::optional<Pair> pair = find(local, trace);
    if (!pair) return false;

    traceCompleteAnchor(pair->rtp, tr::anchor(trace, TR_ANCHOR_CREATES, rtpAnnotation));
    traceCompleteAnchor(pair->rtcp, tr::anchor(trace, TR_ANCHOR_CREATES, rtcpAnnotation));
    *rtp = pair->rtp;
    *rtcp = pair->rtcp;
    return true;
}

template <class Peer>
auto PortPairSearch<Peer>::find(const LocalSide& local, TrStream* trace) const -> std::optional<Pair> {
    constexpr size_t maxUnfit = 100;
    PortRange range = portRange(local.options).value_or(PortRange{1, 65535});
    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_CREATES);
    std::vector<Ref<Peer>> unfit;  // they stay open, so that the next attempt gets another port

    pb::Guard guard(monitor);
    while (unfit.size() <= maxUnfit) {
        Ref<Peer> first = open(-1, anchor);
        if (!first) {
            tr::fail(trace, "[%lc()] %lc(): null", function, openFunction);
            return std::nullopt;
        }
        if (!isOnStackAddress(first, local, trace)) return std::nullopt;

        int64_t port = localEndpoint(first).port;
        bool isRtp = port % 2 == 0;
        int64_t partnerPort = isRtp ? port + 1 : port - 1;
        Ref<Peer> partner = range.holds(partnerPort) ? open(partnerPort, anchor) : nullptr;
        if (!partner) {
            unfit.push_back(first);
            continue;
        }
        if (!isOnStackAddress(partner, local, trace)) return std::nullopt;
        return isRtp ? Pair{first, partner} : Pair{partner, first};
    }
    tr::fail(trace, "[%lc()] Failed to set up consecutive RTP/RTCP ports.", function);
    return std::nullopt;
}

// The stack may have chosen another address since the search began.
template <class Peer>
bool PortPairSearch<Peer>::isOnStackAddress(Peer* peer, const LocalSide& local, TrStream* trace) const {
    InEndpoint bound = localEndpoint(peer);
    if (bound == InEndpoint(local.address, bound.port)) return true;
    tr::fail(trace, "[%lc()] ina != stackAddress", function);
    return false;
}
}  // namespace in
