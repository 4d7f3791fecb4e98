/*
 * Opens, watches and closes the UDP channel and the three listeners. The steps are common
 * templates, and Kind<Channel> supplies what differs. A port remembers the basis that it was
 * opened with, and is closed when the configuration yields another. The caller uses closeUnfit()
 * before openMissing(), so that a closed port can be replaced in the same run. Failures are kept
 * in the state of the port until a retry is due.
 */
#include "siptp/component/siptp_ports.h"
#include "in/in.h"
#include "ins/tls/ins_tls_channel_listener.h"
#include "inws/inws.h"
#include "tr/tr.h"

namespace siptp {
bool PortBasis::operator==(const PortBasis& other) const {
    // The address is compared by value, so an equal address in a new object keeps the port open.
    // Parts that a kind doesn't use are left at their defaults on both sides: a new insStack
    // closes the TLS listener but not the UDP channel.
    return inStack == other.inStack && (address <=> other.address) == 0 && number == other.number &&
           inQosStack == other.inQosStack && inMapStack == other.inMapStack && inFilter == other.inFilter &&
           insStack == other.insStack && inwsStack == other.inwsStack;
}

static PortBasis socketBasis(const Configuration& now, int64_t number) {
    return {now.inStack, now.inStackAddress, number, now.inQosStack, now.inMapStack, now.inFilter};
}

static void setMapped(PortState& state, Ref<InTcpAddress> optionalMapped) {
    // While no mapping is known, the state stays without an address, which keeps the port from
    // being chosen for the own IRI.
    if (!optionalMapped) return;
    state.mappedAddress = inTcpAddressAddress(optionalMapped);
    state.mappedPort = inTcpAddressPort(optionalMapped);
}

// What differs between the four: the texts of the trace, when one is wanted, what it is made from, how it is opened,
// and how it is asked for its state and told to signal the next change.
template <class Channel> struct Kind;

template <> struct Kind<InUdpChannel> {
    static constexpr const char* name = "IN_UDP_CHANNEL";
    static constexpr const char* annotation = "siptpInUdpChannel";
    static constexpr const char* openFailure = "inUdpChannelTryCreate(): null";
    static constexpr const char* failure = "inUdpChannelError(): true";

    static bool isWanted(const Configuration& now) { return !now.hasAnyFlag(SIPTP_FLAG_DISABLE_UDP); }

    static PortBasis basis(const Configuration& now) { return socketBasis(now, siptpOptionsPort(now.options)); }

    // The address is read from the stack and is null without one, so this covers the stack too.
    static bool isComplete(const PortBasis& basis) { return basis.address; }

    static New<InUdpChannel> open(const PortBasis& basis, TrAnchor* anchor) {
        return inUdpChannelTryCreate(basis.inStack, basis.inQosStack, basis.inMapStack, basis.inFilter, basis.number, 0,
                                     anchor);
    }

    static void watch(InUdpChannel* channel, PbSignalable* signalable, PortState& state) {
        state.hasFailed = inUdpChannelError(channel);
        if (Ref<InUdpAddress> mapped = inUdpChannelMappedLocalAddress(channel)) {
            state.mappedAddress = inUdpAddressAddress(mapped);
            state.mappedPort = inUdpAddressPort(mapped);
        }
        // Registers just for what can still come: a failed channel isn't asked for errors again,
        // nor a mapped one for its mapping.
        if (!state.hasFailed) inUdpChannelErrorAddSignalable(channel, signalable);
        if (state.isBeingMapped()) inUdpChannelMappedAddSignalable(channel, signalable);
    }
};

template <> struct Kind<InTcpChannelListener> {
    static constexpr const char* name = "IN_TCP_CHANNEL_LISTENER";
    static constexpr const char* annotation = "siptpInTcpChannelListener";
    static constexpr const char* openFailure = "inTcpChannelListenerTryCreate(): null";
    static constexpr const char* failure = "inTcpChannelListenerError(): true";

    static bool isWanted(const Configuration& now) {
        // Either flag is enough. The second rules out the listeners but not the UDP channel, whose
        // test doesn't look at it.
        return !now.hasAnyFlag(SIPTP_FLAG_DISABLE_TCP | SIPTP_FLAG_EXPLICIT_FLOWS_ONLY);
    }

    static PortBasis basis(const Configuration& now) { return socketBasis(now, siptpOptionsPort(now.options)); }

    static bool isComplete(const PortBasis& basis) { return basis.address; }

    static New<InTcpChannelListener> open(const PortBasis& basis, TrAnchor* anchor) {
        return inTcpChannelListenerTryCreate(basis.inStack, basis.inQosStack, basis.inMapStack, basis.inFilter,
                                             basis.number, IN_TCP_FLAG_NO_DELAY, anchor);
    }

    static void watch(InTcpChannelListener* listener, PbSignalable* signalable, PortState& state) {
        state.hasFailed = inTcpChannelListenerError(listener);
        setMapped(state, inTcpChannelListenerMappedLocalAddress(listener));
        if (!state.hasFailed) inTcpChannelListenerErrorAddSignalable(listener, signalable);
        if (state.isBeingMapped()) inTcpChannelListenerMappedAddSignalable(listener, signalable);
    }
};

template <> struct Kind<InsTlsChannelListener> {
    static constexpr const char* name = "INS_TLS_CHANNEL_LISTENER";
    static constexpr const char* annotation = "siptpInTlsChannelListener";
    static constexpr const char* openFailure = "inTlsChannelListenerTryCreate(): null";
    static constexpr const char* failure = "insTlsChannelListenerError(): true";

    static bool isWanted(const Configuration& now) {
        if (now.hasAnyFlag(SIPTP_FLAG_DISABLE_TLS | SIPTP_FLAG_EXPLICIT_FLOWS_ONLY)) return false;
        // Without a stack in the options TLS is simply not wanted, and the port counts as up. If
        // one is named but not found, TLS is wanted but incomplete, and the retries go on.
        return siptpOptionsHasInsStack(now.options) || siptpOptionsHasInsStackName(now.options);
    }

    static PortBasis basis(const Configuration& now) {
        PortBasis basis = socketBasis(now, siptpOptionsTlsPort(now.options));
        basis.insStack = now.insStack;
        return basis;
    }

    static bool isComplete(const PortBasis& basis) { return basis.address && basis.insStack; }

    static New<InsTlsChannelListener> open(const PortBasis& basis, TrAnchor* anchor) {
        return insTlsChannelListenerTryCreate(basis.insStack, basis.inStack, basis.inQosStack, basis.inMapStack,
                                              basis.inFilter, basis.number, IN_TCP_FLAG_NO_DELAY, anchor);
    }

    static void watch(InsTlsChannelListener* listener, PbSignalable* signalable, PortState& state) {
        state.hasFailed = insTlsChannelListenerError(listener);
        setMapped(state, insTlsChannelListenerMappedLocalAddress(listener));
        if (!state.hasFailed) insTlsChannelListenerErrorAddSignalable(listener, signalable);
        if (state.isBeingMapped()) insTlsChannelListenerMappedAddSignalable(listener, signalable);
    }
};

// The WebSocket stack looks after its ports itself, so its listener never fails.
template <> struct Kind<InwsChannelListener> {
    static constexpr const char* name = "INWS_CHANNEL_LISTENER";
    static constexpr const char* annotation = "siptpInwsChannelListener";
    static constexpr const char* openFailure = "inwsChannelListenerTryCreate(): null";
    static constexpr const char* failure = "";

    static bool isWanted(const Configuration& now) {
        // WS and WSS share this listener, so both must be disabled. A single call with both flags
        // would be true for either.
        if (now.hasAnyFlag(SIPTP_FLAG_DISABLE_WS) && now.hasAnyFlag(SIPTP_FLAG_DISABLE_WSS)) return false;
        if (now.hasAnyFlag(SIPTP_FLAG_EXPLICIT_FLOWS_ONLY)) return false;
        return siptpOptionsHasInwsStack(now.options) || siptpOptionsHasInwsStackName(now.options);
    }

    // Neither address nor port number is included, so a change of the network address leaves this
    // listener open.
    static PortBasis basis(const Configuration& now) { return {.inFilter = now.inFilter, .inwsStack = now.inwsStack}; }

    static bool isComplete(const PortBasis& basis) { return basis.inwsStack; }

    static New<InwsChannelListener> open(const PortBasis& basis, TrAnchor* anchor) {
        Ref<InwsChannelListener> listener = inwsChannelListenerTryCreate(basis.inwsStack, anchor);
        // The filter isn't an argument of the creation, so it is set right after it. Another
        // filter changes the basis and leads to a new listener.
        if (listener) inws___ChannelListenerSetFilter(listener, basis.inFilter);
        return listener;
    }

    // The state keeps no mapped address, which is why the own IRI takes it from the state of the
    // WebSocket stack instead.
    static void watch(InwsChannelListener*, PbSignalable*, PortState&) {}
};

template <class Channel> void Ports::refresh(Port<Channel>& port) {
    Kind<Channel>::watch(port.channel, signalable, port.state);
    // Traced once per failure, because closeIfUnfit() doesn't refresh a port that has failed.
    if (port.state.hasFailed) tr::fail(trace, "[siptp___ComponentImpProcessFunc()] %lc", Kind<Channel>::failure);
    port.isUp = !port.state.hasFailed;
}

template <class Channel> bool Ports::closeIfUnfit(Port<Channel>& port, const Configuration& now, bool isRetryDue) {
    if (!port.channel) return false;
    // Tested before the failure, so a port that no longer fits is closed at once, even while the
    // retry timer is pending.
    if (!Kind<Channel>::isWanted(now) || port.basis != Kind<Channel>::basis(now)) {
        tr::fail(trace, "[siptp___ComponentImpProcessFunc()] %lc: configuration updated", Kind<Channel>::name);
    } else if (!port.state.hasFailed) {
        // A failure that shows up here closes nothing yet. The port counts as down, the component
        // starts its timer, and a run in which the retry is due closes the port and opens it
        // again.
        refresh(port);
        return false;
    } else if (!isRetryDue) {
        return false;
    }
    // Clears the state along with the channel, so that no mapped address of a closed port is used
    // for the own IRI.
    port = {};
    tr::anchor(trace, TR_ANCHOR_USES, Kind<Channel>::annotation);  // left open, it shows that the link is gone
    return true;
}

template <class Channel> bool Ports::openIfMissing(Port<Channel>& port, const Configuration& now) {
    if (port.channel) return false;
    // A port that isn't wanted counts as up, else it would keep the retries going for ever. A
    // wanted one is down until refresh() has found it without failure, so both early returns below
    // leave it down.
    port.isUp = !Kind<Channel>::isWanted(now);
    if (port.isUp) return false;

    PortBasis basis = Kind<Channel>::basis(now);
    if (!Kind<Channel>::isComplete(basis)) {
        tr::fail(trace, "[siptp___ComponentImpProcessFunc()] %lc: configuration invalid", Kind<Channel>::name);
        return false;
    }
    port.channel = Kind<Channel>::open(basis, tr::anchor(trace, TR_ANCHOR_USES, Kind<Channel>::annotation));
    if (!port.channel) {
        tr::fail(trace, "[siptp___ComponentImpProcessFunc()] %lc", Kind<Channel>::openFailure);
        return false;
    }
    // The same value that was passed to open(), so that the next comparison is with what the port
    // really uses.
    port.basis = basis;
    port.state.isOpen = true;
    // Reads the first state and registers the signalable. Without this no signal would tell of the
    // mapping or of a failure.
    refresh(port);
    return true;
}

bool Ports::closeUnfit(const Configuration& now, bool isRetryDue) {
    bool hasClosed = closeIfUnfit(udp, now, isRetryDue);
    // With || in place of |=, a closed UDP channel would keep the other ports from being looked at
    // in this run. The same goes for openMissing().
    hasClosed |= closeIfUnfit(tcp, now, isRetryDue);
    hasClosed |= closeIfUnfit(tls, now, isRetryDue);
    hasClosed |= closeIfUnfit(inws, now, isRetryDue);
    return hasClosed;
}

bool Ports::openMissing(const Configuration& now) {
    bool hasOpened = openIfMissing(udp, now);
    hasOpened |= openIfMissing(tcp, now);
    hasOpened |= openIfMissing(tls, now);
    hasOpened |= openIfMissing(inws, now);
    return hasOpened;
}
}  // namespace siptp
