#include "in/socket/in_tcp_channel_proposal_unix.h"
#include "in/endpoint/in_tcp_flags.h"
#include "in/socket/in_socket_closure.h"
#include "in/socket/in_tcp_channel_unix.h"

struct InTcpChannelProposalUnixClosure
    : pb::Object<InTcpChannelProposalUnixClosure, in___sort_IN___TCP_CHANNEL_PROPOSAL_UNIX_CLOSURE>,
      in::SocketClosure {
    Ref<InQosStack> qosStack;
    in::Socket socket;
    Ref<InTcpAddress> localAddress;
    Ref<InTcpAddress> remoteAddress;
    std::atomic<bool> isUsed = false;  // only the thread that sets it may touch the socket

    InTcpChannelProposalUnixClosure(InStack* stack, InQosStack* qosStack, int sock, int64_t flags,
                                    TrAnchor* optionalAnchor)
        : SocketClosure("IN___TCP_CHANNEL_PROPOSAL_UNIX", stack, flags, optionalAnchor),
          qosStack(qosStack),
          socket(sock) {}

    bool tryReadAddresses();

    // The peer's table.
    void halt() { tr::line(trace, "[in___TcpChannelProposalUnixClosureHaltFunc()]"); }

    void configuration(Ref<InStack>* stackOut, Ref<InTcpAddress>* localOut, Ref<InTcpAddress>* remoteOut,
                       int64_t* flagsOut);
    New<InTcpChannelPeer> accept();
};

PB_DEFINE_TYPE(InTcpChannelProposalUnixClosure, in___TcpChannelProposalUnixClosure, in,
               IN___TCP_CHANNEL_PROPOSAL_UNIX_CLOSURE);

using Closure = InTcpChannelProposalUnixClosure;

bool Closure::tryReadAddresses() {
    constexpr const char* step = "in___TcpChannelProposalUnixClosureTryGatherConfiguration";
    std::optional<InEndpoint> local = socket.tryLocalEndpoint(trace, step);
    if (!local) return false;
    std::optional<InEndpoint> remote = socket.tryRemoteEndpoint(trace, step);
    if (!remote) return false;

    localAddress = in___TcpAddressCreateFromEndpoint(&*local);
    remoteAddress = in___TcpAddressCreateFromEndpoint(&*remote);
    tr::set(trace, "inLocalTcpAddress", localAddress);
    tr::set(trace, "inRemoteTcpAddress", remoteAddress);
    return true;
}

void Closure::configuration(Ref<InStack>* stackOut, Ref<InTcpAddress>* localOut, Ref<InTcpAddress>* remoteOut,
                            int64_t* flagsOut) {
    in::handOut(stackOut, stack);
    in::handOut(localOut, localAddress);
    in::handOut(remoteOut, remoteAddress);
    in::handOut(flagsOut, flags);
}

New<InTcpChannelPeer> Closure::accept() {
    if (isUsed.exchange(true)) return nullptr;
    return in___TcpChannelUnixTryCreate(stack, qosStack, IN_TCP_PORT_INVALID, nullptr, socket.takeDescriptor(), flags,
                                        tr::anchor(trace, TR_ANCHOR_LEADS_TO));
}

New<InTcpChannelProposalPeer> in___TcpChannelProposalUnixTryCreateWithSocket(InStack* stack,
                                                                             InQosStack* optionalQosStack, int sock,
                                                                             int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( UNIX_FILE_DESCRIPTOR_OK( sock ) );
    Ref<Closure> clo = pb::make<Closure>(stack, optionalQosStack, sock, inTcpFlagsNormalize(flags), optionalAnchor);
    tr::set(clo->trace, "inTcpFlags", inTcpFlagsToString(flags));
    if (!clo->tryReadAddresses()) return nullptr;

    using in::slot;
    return inTcpChannelProposalPeerCreate(clo, slot<Closure, &Closure::halt>,
                                          slot<Closure, &Closure::traceCompleteAnchor>,
                                          slot<Closure, &Closure::configuration>, slot<Closure, &Closure::accept>);
}
