// The one lock here is held for a whole search for a pair of ports. The stack's locks are taken inside it.
#include "in/socket/in_tcp_channel_listener_unix.h"
#include "in/endpoint/in_tcp_flags.h"
#include "in/socket/in_port_pair.h"
#include "in/socket/in_socket_closure.h"
#include "in/socket/in_tcp_channel_proposal_unix.h"

struct InTcpChannelListenerUnixClosure
    : pb::Object<InTcpChannelListenerUnixClosure, in___sort_IN___TCP_CHANNEL_LISTENER_UNIX_CLOSURE>,
      in::SocketClosure {
    Ref<InQosStack> qosStack;  // for the connections: the listening socket gets no marks
    Ref<InTcpAddress> localAddress;
    Ref<UnixFile> file;

    using SocketClosure::SocketClosure;

    bool tryListen(int64_t optionalLocalPort);

    // The peer's table.
    void configuration(Ref<InStack>* stackOut, Ref<InTcpAddress>* localOut, int64_t* flagsOut);
    New<InTcpChannelProposalPeer> listen();

    void halt() { tr::line(trace, "[in___TcpChannelListenerUnixClosureHaltFunc()]"); }

    bool error() { return unixFilePollError(file); }

    void errorAddSignalable(PbSignalable* signalable) { unixFilePollErrorAddSignalable(file, signalable); }

    void errorDelSignalable(PbSignalable* signalable) { unixFilePollErrorDelSignalable(file, signalable); }

    New<InTcpAddress> mappedLocalAddress() { return localAddress; }

    void listenAddAlertable(PbAlertable* alertable) { unixFilePollReadAddAlertable(file, alertable); }

    void listenDelAlertable(PbAlertable* alertable) { unixFilePollReadDelAlertable(file, alertable); }
};

PB_DEFINE_TYPE(InTcpChannelListenerUnixClosure, in___TcpChannelListenerUnixClosure, in,
               IN___TCP_CHANNEL_LISTENER_UNIX_CLOSURE);

using Closure = InTcpChannelListenerUnixClosure;

constexpr const char* setupStep = "in___TcpChannelListenerUnixClosureTryCreateSocketAndListen";  // its name in a trace
constexpr int backlog = 256;

static PbMonitor* pairMonitor;

void in___TcpChannelListenerUnixStartup() { pairMonitor = pbMonitorCreate().obj; }

void in___TcpChannelListenerUnixShutdown() { pb::drop(pairMonitor); }

static bool tryOpen(in::Socket& socket, const in::LocalSide& local, TrStream* trace) {
    if (!socket.tryOpen(local.address, SOCK_STREAM, trace, setupStep)) return false;
    socket.setOption(SOL_SOCKET, SO_REUSEADDR, 1);
    return true;
}

static bool tryListenOnPort(in::Socket& socket, const in::LocalSide& local, int64_t port, TrStream* trace) {
    if (!tryOpen(socket, local, trace)) return false;
    if (!socket.bind(local.at(port))) return in::failWithError(trace, setupStep, "bind(): -1");
    if (!socket.listen(backlog)) return in::failWithError(trace, setupStep, "listen(): -1");
    return true;
}

// Two sockets can be bound to one port, and then only one of them may listen. If they try at the same moment, both may
// be refused. So the port is tried again: the next bind tells whether the other has got it.
constexpr int attemptsOnOnePort = 8;

static bool tryListenInRange(in::Socket& socket, const in::LocalSide& local, in::PortRange range, TrStream* trace) {
    in::PortWalk walk(range);
    while (std::optional<int64_t> port = walk.next()) {
        for (int attempt = 0; attempt < attemptsOnOnePort; ++attempt) {
            if (!socket.isOpen() && !tryOpen(socket, local, trace)) return false;
            if (!socket.bind(local.at(*port))) break;
            if (socket.listen(backlog)) return true;
            if (errno != EADDRINUSE) return in::failWithError(trace, setupStep, "listen(): -1");
            socket.close();
        }
    }
    tr::fail(trace, "[%lc()] bind(): -1, portRange: %i-%i", setupStep, range.first, range.last);
    return false;
}

bool Closure::tryListen(int64_t optionalLocalPort) {
    in::LocalSide local;
    if (!local.tryRead(stack, trace, "in___TcpChannelListenerUnixTryCreate")) return false;
    if (!local.tryResolveScopeId(trace, setupStep)) return false;

    in::Socket socket;
    bool isListening;
    if (optionalLocalPort != IN_TCP_PORT_INVALID)
        isListening = tryListenOnPort(socket, local, optionalLocalPort, trace);
    else if (auto range = in::tcpPortRange(local.options)) isListening = tryListenInRange(socket, local, *range, trace);
    else isListening = tryListenOnPort(socket, local, 0, trace);
    if (!isListening) return false;

    std::optional<InEndpoint> bound = socket.tryLocalEndpoint(trace, setupStep);
    if (!bound) return false;
    localAddress = in___TcpAddressCreateFromEndpoint(&*bound);
    file = socket.intoFile(UNIX_FILE_FLAG_ACCEPT);
    return true;
}

void Closure::configuration(Ref<InStack>* stackOut, Ref<InTcpAddress>* localOut, int64_t* flagsOut) {
    in::handOut(stackOut, stack);
    in::handOut(localOut, localAddress);
    in::handOut(flagsOut, flags);
}

// A connection that was reset while it waited is passed over, so that it does not look as if none were waiting.
New<InTcpChannelProposalPeer> Closure::listen() {
    for (int dropped = 0; dropped < UNIX_FILE_MAX_DROPPED_IN_ROW; ++dropped) {
        int descriptor;
        int64_t code;
        if (!unixFileAccept(file, &descriptor, &code)) {
            if (code != EAGAIN)
                in::failWithError(trace, "in___TcpChannelListenerUnixClosureListenFunc", "unixFileAccept(): false",
                                  code);
            return nullptr;
        }

        Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_CREATES);
        Ref proposal = in___TcpChannelProposalUnixTryCreateWithSocket(stack, qosStack, descriptor, flags, anchor);
        if (proposal) return proposal;
    }
    return nullptr;
}

New<InTcpChannelListenerPeer> in___TcpChannelListenerUnixTryCreate(InStack* stack, InQosStack* optionalQosStack,
                                                                   int64_t optionalLocalPort, int64_t flags,
                                                                   TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( optionalLocalPort == IN_TCP_PORT_INVALID || IN_TCP_PORT_OK( optionalLocalPort ) );
    Ref<Closure> clo =
        pb::make<Closure>("IN___TCP_CHANNEL_LISTENER_UNIX", stack, inTcpFlagsNormalize(flags), optionalAnchor);
    clo->qosStack = optionalQosStack;
    tr::set(clo->trace, "inTcpFlags", inTcpFlagsToString(flags));
    if (!clo->tryListen(optionalLocalPort)) return nullptr;
    tr::set(clo->trace, "inLocalTcpAddress", clo->localAddress);

    using in::slot;
    return inTcpChannelListenerPeerCreate(
        clo, slot<Closure, &Closure::halt>, slot<Closure, &Closure::traceCompleteAnchor>,
        slot<Closure, &Closure::configuration>, slot<Closure, &Closure::error>,
        slot<Closure, &Closure::errorAddSignalable>, slot<Closure, &Closure::errorDelSignalable>,
        slot<Closure, &Closure::mapped>, slot<Closure, &Closure::mappedAddSignalable>,
        slot<Closure, &Closure::mappedDelSignalable>, slot<Closure, &Closure::mappedLocalAddress>,
        slot<Closure, &Closure::listen>, slot<Closure, &Closure::listenAddAlertable>,
        slot<Closure, &Closure::listenDelAlertable>);
}

static InEndpoint localEndpoint(InTcpChannelListenerPeer* peer) {
    Ref<InTcpAddress> address;
    inTcpChannelListenerPeerConfiguration(peer, nullptr, &address, nullptr);
    return in___TcpAddressEndpoint(address);
}

int in___TcpChannelListenerUnixTryCreateRtpRtcp(Ref<InTcpChannelListenerPeer>* rtp, Ref<InTcpChannelListenerPeer>* rtcp,
                                                InStack* stack, InQosStack* optionalQosStack, int64_t flags,
                                                TrAnchor* optionalAnchor) {
    PB_CHECK( rtp );
    PB_CHECK( rtcp );
    PB_CHECK( stack );
    auto open = [&](int64_t optionalPort, TrAnchor* anchor) {
        return in___TcpChannelListenerUnixTryCreate(stack, optionalQosStack, optionalPort, flags, anchor);
    };
    in::PortPairSearch<InTcpChannelListenerPeer> search = {
        .function = "in___TcpChannelListenerUnixTryCreateRtpRtcp",
        .openFunction = "in___TcpChannelListenerUnixTryCreate",
        .rtpAnnotation = "inTcpChannelListenerRtp",
        .rtcpAnnotation = "inTcpChannelListenerRtcp",
        .monitor = pairMonitor,
        .portRange = in::tcpPortRange,
        .open = open,
        .localEndpoint = localEndpoint,
        .traceCompleteAnchor = inTcpChannelListenerPeerTraceCompleteAnchor,
    };
    return search.run(rtp, rtcp, stack, optionalAnchor);
}
