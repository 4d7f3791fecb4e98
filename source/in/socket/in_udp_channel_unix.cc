// The one lock here is held for a whole search for a pair of ports. The stack's locks are taken inside it.
#include "in/socket/in_udp_channel_unix.h"
#include "in/endpoint/in_udp_flags.h"
#include "in/socket/in_datagram_io.h"
#include "in/socket/in_port_pair.h"
#include "in/socket/in_socket_closure.h"

struct InUdpChannelUnixClosure : pb::Object<InUdpChannelUnixClosure, in___sort_IN___UDP_CHANNEL_UNIX_CLOSURE>,
                                 in::SocketClosure {
    Ref<InUdpAddress> localAddress;
    Ref<UnixFile> file;

    using SocketClosure::SocketClosure;

    bool tryOpen(InQosStack* optionalQosStack, int64_t optionalLocalPort);

    // The peer's table.
    void configuration(Ref<InStack>* stackOut, Ref<InUdpAddress>* localOut, int64_t* flagsOut);
    void sendBytes(InUdpAddress* remoteAddress, const uint8_t* bytes, int64_t byteCount);
    bool receiveBytes(Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesReceived);
    void receiveAddAlertable(PbAlertable* alertable);

    void halt() {}

    bool error() { return unixFilePollError(file); }

    void errorAddSignalable(PbSignalable* signalable) { unixFilePollErrorAddSignalable(file, signalable); }

    void errorDelSignalable(PbSignalable* signalable) { unixFilePollErrorDelSignalable(file, signalable); }

    New<InUdpAddress> mappedLocalAddress() { return localAddress; }

    void receiveDelAlertable(PbAlertable* alertable) { unixFilePollReadDelAlertable(file, alertable); }
};

PB_DEFINE_TYPE(InUdpChannelUnixClosure, in___UdpChannelUnixClosure, in, IN___UDP_CHANNEL_UNIX_CLOSURE);

using Closure = InUdpChannelUnixClosure;

constexpr const char* setupStep = "in___UdpChannelUnixClosureTryCreateSocket";  // its name in a trace

static PbMonitor* pairMonitor;

void in___UdpChannelUnixStartup() { pairMonitor = pbMonitorCreate().obj; }

void in___UdpChannelUnixShutdown() { pb::drop(pairMonitor); }

static bool tryBindInRange(in::Socket& socket, const in::LocalSide& local, in::PortRange range, TrStream* trace) {
    in::PortWalk walk(range);
    while (std::optional<int64_t> port = walk.next())
        if (socket.bind(local.at(*port))) return true;
    tr::fail(trace, "[%lc()] bind(): -1, portRange: %i-%i", setupStep, range.first, range.last);
    return false;
}

static bool tryBind(in::Socket& socket, const in::LocalSide& local, int64_t optionalLocalPort, TrStream* trace) {
    bool hasPort = optionalLocalPort != IN_UDP_PORT_INVALID;
    std::optional<in::PortRange> range = in::udpPortRange(local.options);
    if (!hasPort && range) return tryBindInRange(socket, local, *range, trace);
    return socket.bind(local.at(hasPort ? optionalLocalPort : 0)) || in::failWithError(trace, setupStep, "bind(): -1");
}

bool Closure::tryOpen(InQosStack* optionalQosStack, int64_t optionalLocalPort) {
    in::LocalSide local;
    if (!local.tryRead(stack, trace, "in___UdpChannelUnixTryCreate")) return false;
    if (!local.tryResolveScopeId(trace, setupStep)) return false;

    // SO_REUSEADDR stays off: with it a second socket could take this one's datagrams.
    in::Socket socket;
    if (!socket.tryOpen(local.address, SOCK_DGRAM, trace, setupStep)) return false;
    socket.setOption(SOL_SOCKET, SO_BROADCAST, 1);
    if (flags & IN_UDP_FLAG_NO_RECEIVE) socket.setOption(SOL_SOCKET, SO_RCVBUF, 0);
    socket.setQos(optionalQosStack, local.address);
    if (!tryBind(socket, local, optionalLocalPort, trace)) return false;

    std::optional<InEndpoint> bound = socket.tryLocalEndpoint(trace, setupStep);
    if (!bound) return false;
    localAddress = in___UdpAddressCreateFromEndpoint(&*bound);
    file = socket.intoFile(UNIX_FILE_FLAG_SENDTO | UNIX_FILE_FLAG_RECVFROM);
    return true;
}

void Closure::configuration(Ref<InStack>* stackOut, Ref<InUdpAddress>* localOut, int64_t* flagsOut) {
    in::handOut(stackOut, stack);
    in::handOut(localOut, localAddress);
    in::handOut(flagsOut, flags);
}

void Closure::sendBytes(InUdpAddress* remoteAddress, const uint8_t* bytes, int64_t byteCount) {
    in::sendDatagram(file, in___UdpAddressEndpoint(remoteAddress), bytes, byteCount);
}

bool Closure::receiveBytes(Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount,
                           int64_t* bytesReceived) {
    PB_CHECK( remoteAddress );
    PB_CHECK( bytesReceived );
    if (flags & IN_UDP_FLAG_NO_RECEIVE) {
        *remoteAddress = nullptr;
        *bytesReceived = 0;
        return false;
    }
    return in::receiveDatagram(file, remoteAddress, bytes, maxByteCount, bytesReceived);
}

// A socket that is never read would be readable for ever.
void Closure::receiveAddAlertable(PbAlertable* alertable) {
    if (!(flags & IN_UDP_FLAG_NO_RECEIVE)) unixFilePollReadAddAlertable(file, alertable);
}

static New<InUdpChannelPeer> createPeer(Closure* clo) {
    using in::slot;
    return inUdpChannelPeerCreate(
        clo, slot<Closure, &Closure::halt>, slot<Closure, &Closure::traceCompleteAnchor>,
        slot<Closure, &Closure::configuration>, slot<Closure, &Closure::error>,
        slot<Closure, &Closure::errorAddSignalable>, slot<Closure, &Closure::errorDelSignalable>,
        slot<Closure, &Closure::mapped>, slot<Closure, &Closure::mappedAddSignalable>,
        slot<Closure, &Closure::mappedDelSignalable>, slot<Closure, &Closure::mappedLocalAddress>,
        slot<Closure, &Closure::sendBytes>, slot<Closure, &Closure::receiveBytes>,
        slot<Closure, &Closure::receiveAddAlertable>, slot<Closure, &Closure::receiveDelAlertable>);
}

New<InUdpChannelPeer> in___UdpChannelUnixTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                   int64_t optionalLocalPort, int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( optionalLocalPort == IN_UDP_PORT_INVALID || IN_UDP_PORT_OK( optionalLocalPort ) );
    Ref<Closure> clo = pb::make<Closure>("IN___UDP_CHANNEL_UNIX", stack, inUdpFlagsNormalize(flags), optionalAnchor);
    tr::line(clo->trace, "[in___UdpChannelUnixTryCreate()] optionalLocalPort: %i", optionalLocalPort);
    if (!clo->tryOpen(optionalQosStack, optionalLocalPort)) return nullptr;
    tr::set(clo->trace, "inLocalUdpAddress", clo->localAddress);
    tr::set(clo->trace, "inUdpFlags", inUdpFlagsToString(flags));

    Ref<InUdpChannelPeer> peer = createPeer(clo);
    in::setSocketFile(peer, clo->file);
    return peer;
}

static InEndpoint localEndpoint(InUdpChannelPeer* peer) {
    Ref<InUdpAddress> address;
    inUdpChannelPeerConfiguration(peer, nullptr, &address, nullptr);
    return in___UdpAddressEndpoint(address);
}

int in___UdpChannelUnixTryCreateRtpRtcp(Ref<InUdpChannelPeer>* rtp, Ref<InUdpChannelPeer>* rtcp, InStack* stack,
                                        InQosStack* optionalQosStack, int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( rtp );
    PB_CHECK( rtcp );
    PB_CHECK( stack );
    auto open = [&](int64_t optionalPort, TrAnchor* anchor) {
        return in___UdpChannelUnixTryCreate(stack, optionalQosStack, optionalPort, flags, anchor);
    };
    in::PortPairSearch<InUdpChannelPeer> search = {
        .function = "in___UdpChannelUnixTryCreateRtpRtcp",
        .openFunction = "in___UdpChannelUnixTryCreate",
        .rtpAnnotation = "inUdpChannelRtp",
        .rtcpAnnotation = "inUdpChannelRtcp",
        .monitor = pairMonitor,
        .portRange = in::udpPortRange,
        .open = open,
        .localEndpoint = localEndpoint,
        .traceCompleteAnchor = inUdpChannelPeerTraceCompleteAnchor,
    };
    return search.run(rtp, rtcp, stack, optionalAnchor);
}
