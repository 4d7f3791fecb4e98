// The UDP channel and the three listeners of a component, kept open as its configuration says. The component's monitor
// guards them.
#pragma once
#include "siptp/registry/siptp_configuration.h"

struct InTcpChannelListener;
struct InUdpChannel;
struct InsTlsChannelListener;
struct InwsChannelListener;
struct PbSignalable;
struct TrStream;

namespace siptp {
// All that a channel or listener is made from. What it does not depend on is absent.
struct PortBasis {
    Ref<InStack> inStack = {};
    Ref<InAddress> address = {};
    int64_t number = -1;
    Ref<InQosStack> inQosStack = {};
    Ref<InMapStack> inMapStack = {};
    Ref<InFilter> inFilter = {};
    Ref<InsStack> insStack = {};
    Ref<InwsStack> inwsStack = {};

    bool operator==(const PortBasis& other) const;
};

struct PortState {
    bool isOpen = false;
    bool hasFailed = false;
    Ref<InAddress> mappedAddress = {};  // null until it is known
    int64_t mappedPort = -1;

    bool isBeingMapped() const { return isOpen && !hasFailed && !mappedAddress; }
};

template <class Channel> struct Port {
    Ref<Channel> channel;
    PortBasis basis;
    PortState state;
    bool isUp = false;  // it works, or is not wanted
};

class Ports {
    TrStream* const trace;
    PbSignalable* const signalable;

    template <class Channel> bool closeIfUnfit(Port<Channel>& port, const Configuration& now, bool isRetryDue);
    template <class Channel> bool openIfMissing(Port<Channel>& port, const Configuration& now);
    template <class Channel> void refresh(Port<Channel>& port);

public:
    Port<InUdpChannel> udp;
    Port<InTcpChannelListener> tcp;
    Port<InsTlsChannelListener> tls;
    Port<InwsChannelListener> inws;

    // Both are lent. The signalable is told when one of the four fails or becomes mapped.
    Ports(TrStream* trace, PbSignalable* signalable) : trace(trace), signalable(signalable) {}

    // Each returns whether it has changed anything. One that has failed is kept until a retry is due.
    bool closeUnfit(const Configuration& now, bool isRetryDue);
    bool openMissing(const Configuration& now);

    bool areUp() const { return udp.isUp && tcp.isUp && tls.isUp && inws.isUp; }
};
}  // namespace siptp
