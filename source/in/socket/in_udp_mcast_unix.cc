// There is no lock here: the error is a latch, and the other fields are set before the process first runs.
#include "in/socket/in_udp_mcast_unix.h"
#include <net/if.h>
#include "in/endpoint/in_udp_flags.h"
#include "in/socket/in_datagram_io.h"
#include "in/socket/in_socket_closure.h"
#include "pb/base/sync/pb_latch.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_process.h"

struct InUdpMcastUnixClosure : pb::Object<InUdpMcastUnixClosure, in___sort_IN___UDP_MCAST_UNIX_CLOSURE>,
                               in::SocketClosure {
    Ref<InNwInterface> interface;
    Ref<InUdpAddress> group;
    Ref<UnixFile> file;
    Ref<PbProcess> process;  // watches socket and interface; it holds the closure until it is halted
    Ref<PbSignalable> signalable;
    pb::Latch hasFailed;

    using SocketClosure::SocketClosure;

    bool tryFindInterface();
    bool tryJoin();
    void startWatching();
    static void run(PbObj* argument);
    const char* lookForFailure();

    // The peer's table.
    void halt();
    void configuration(Ref<InStack>* stackOut, Ref<InNwInterface>* interfaceOut, Ref<InUdpAddress>* addressOut,
                       int64_t* flagsOut);
    bool receiveBytes(Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesReceived);

    bool error() { return hasFailed.isSet(); }

    void errorAddSignalable(PbSignalable* waiter) { hasFailed.add(waiter); }

    void errorDelSignalable(PbSignalable* waiter) { hasFailed.del(waiter); }

    void receiveAddAlertable(PbAlertable* alertable) { unixFilePollReadAddAlertable(file, alertable); }

    void receiveDelAlertable(PbAlertable* alertable) { unixFilePollReadDelAlertable(file, alertable); }
};

PB_DEFINE_TYPE(InUdpMcastUnixClosure, in___UdpMcastUnixClosure, in, IN___UDP_MCAST_UNIX_CLOSURE);

using Closure = InUdpMcastUnixClosure;

bool Closure::tryFindInterface() {
    int isUp;
    inStackConfiguration(stack, nullptr, nullptr, &interface, nullptr, &isUp);
    if (!isUp) {
        tr::fail(trace, "[in___UdpMcastUnixTryCreate()] inStackConfiguration(), up: false");
        return false;
    }
    if (!interface) {
        tr::fail(trace, "[in___UdpMcastUnixTryCreate()] inStackConfiguration(), primaryInterface: null");
        return false;
    }
    inNwInterfaceTraceCompleteAnchor(interface, tr::anchor(trace, TR_ANCHOR_USES));
    return true;
}

bool Closure::tryJoin() {
    constexpr const char* step = "in___UdpMcastUnixClosureTryCreateSocket";
    InEndpoint endpoint = in___UdpAddressEndpoint(group);
    int level = endpoint.isV4() ? IPPROTO_IP : IPPROTO_IPV6;

    in::Socket socket;
    if (!socket.tryOpen(Ref(inUdpAddressAddress(group)), SOCK_DGRAM, trace, step)) return false;
    socket.setOption(SOL_SOCKET, SO_REUSEADDR, 1);

    // Otherwise the socket would also hear the group on the interfaces on which other programs have joined it.
    socket.setOption(level, endpoint.isV4() ? IP_MULTICAST_ALL : IPV6_MULTICAST_ALL, 0);

    uint32_t index = if_nametoindex(pb::text(Ref(inNwInterfaceIdentifier(interface))).c_str());
    if (index == 0) {
        tr::fail(trace, "[%lc()] if_nametoindex(): 0", step);
        return false;
    }

    // For IPv6 the option above looks at the group alone, and not at the interface on which a datagram has come.
    if (!endpoint.isV4()) socket.setOption(SOL_SOCKET, SO_BINDTOIFINDEX, index);

    // A link-local IPv6 group can be bound only with the index.
    in::SocketAddress address(endpoint, index);
    if (!socket.bind(address)) return in::failWithError(trace, step, "bind(): -1");

    group_req request = {};
    request.gr_interface = index;
    memcpy(&request.gr_group, &address.v6, address.length);
    if (!socket.setOption(level, MCAST_JOIN_GROUP, request)) return in::failWithError(trace, step, "setsockopt(): -1");

    file = socket.intoFile(UNIX_FILE_FLAG_RECVFROM);
    return true;
}

void Closure::startWatching() {
    process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "in___UdpMcastUnixClosureProcessFunc");
    signalable = pbSignalableCreateWithProcess(process);
    pbProcessSchedule(process);
}

void Closure::run(PbObj* argument) {
    Closure* clo = pb::from<Closure>(argument);
    if (clo->error()) return;
    unixFilePollErrorAddSignalable(clo->file, clo->signalable);
    inNwInterfaceUpdateAddSignalable(clo->interface, clo->signalable);

    if (const char* failure = clo->lookForFailure()) {
        tr::fail(clo->trace, "[in___UdpMcastUnixClosureProcessFunc()] %lc", failure);
        clo->hasFailed.set();
    }
}

// Returns the words for the trace, or null while all is well.
const char* Closure::lookForFailure() {
    if (unixFilePollError(file)) return "unixFilePollError(): true";
    Ref<InNwInterfaceState> state = inNwInterfaceState(interface);
    if (inNwInterfaceStateEnd(state)) return "inNwInterfaceStateEnd(): true";
    if (inNwInterfaceStateHasStatus(state) && inNwInterfaceStateStatus(state) == IN_NW_INTERFACE_STATUS_DOWN)
        return "inNwInterfaceStateStatus(): IN_NW_INTERFACE_STATUS_DOWN";
    return nullptr;
}

void Closure::halt() {
    tr::line(trace, "[in___UdpMcastUnixClosureHaltFunc()]");
    pbProcessHalt(process);
}

void Closure::configuration(Ref<InStack>* stackOut, Ref<InNwInterface>* interfaceOut, Ref<InUdpAddress>* addressOut,
                            int64_t* flagsOut) {
    in::handOut(stackOut, stack);
    in::handOut(interfaceOut, interface);
    in::handOut(addressOut, group);
    in::handOut(flagsOut, flags);
}

bool Closure::receiveBytes(Ref<InUdpAddress>* remoteAddress, uint8_t* bytes, int64_t maxByteCount,
                           int64_t* bytesReceived) {
    PB_CHECK( remoteAddress );
    PB_CHECK( bytesReceived );
    return in::receiveDatagram(file, remoteAddress, bytes, maxByteCount, bytesReceived);
}

New<InUdpMcastPeer> in___UdpMcastUnixTryCreate(InStack* stack, InUdpAddress* address, int64_t flags,
                                               TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( address );
    Ref<InAddress> ina = inUdpAddressAddress(address);
    PB_CHECK( inAddressIsMulticast( ina ) );
    PB_CHECK( !( inUdpFlagsNormalize( flags ) & IN_UDP_FLAG_NO_RECEIVE ) );

    Ref<Closure> clo = pb::make<Closure>("IN___UDP_MCAST_UNIX", stack, inUdpFlagsNormalize(flags), optionalAnchor);
    clo->group = address;
    if (!clo->tryFindInterface() || !clo->tryJoin()) return nullptr;
    tr::set(clo->trace, "inMcastUdpAddress", address);
    tr::set(clo->trace, "inUdpFlags", inUdpFlagsToString(flags));
    clo->startWatching();

    using in::slot;
    return inUdpMcastPeerCreate(clo, slot<Closure, &Closure::halt>, slot<Closure, &Closure::traceCompleteAnchor>,
                                slot<Closure, &Closure::configuration>, slot<Closure, &Closure::error>,
                                slot<Closure, &Closure::errorAddSignalable>,
                                slot<Closure, &Closure::errorDelSignalable>, slot<Closure, &Closure::receiveBytes>,
                                slot<Closure, &Closure::receiveAddAlertable>,
                                slot<Closure, &Closure::receiveDelAlertable>);
}
