// What the closures of the three wrappers have in common. There is no lock: the states are latches, only the process
// touches the mapping, and others read the mapped address only when they have seen that it is there.
#pragma once
#include "in/map_static/in_map_static_map.h"
#include "in/peer/in_peer_closure.h"
#include "pb/base/sync/pb_latch.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

namespace in {
// The functions and the trace's words that differ between the protocols.
struct TcpMapping {
    using Address = InTcpAddress;
    using Map = InMapStaticMapTcp;
    static constexpr auto create = inMapStaticMapTcpCreate;
    static constexpr auto end = inMapStaticMapTcpEnd;
    static constexpr auto endAddSignalable = inMapStaticMapTcpEndAddSignalable;
    static constexpr auto result = inMapStaticMapTcpResult;
    static constexpr auto mappedLocalAddress = inMapStaticMapTcpMappedLocalAddress;
    static constexpr const char* localProperty = "inMapStaticLocalTcpAddress";
    static constexpr const char* mappedProperty = "inMapStaticMappedLocalTcpAddress";
    static constexpr const char* failure = "inMapStaticMapTcpHasMappedLocalAddress(): false";
};

struct UdpMapping {
    using Address = InUdpAddress;
    using Map = InMapStaticMapUdp;
    static constexpr auto create = inMapStaticMapUdpCreate;
    static constexpr auto end = inMapStaticMapUdpEnd;
    static constexpr auto endAddSignalable = inMapStaticMapUdpEndAddSignalable;
    static constexpr auto result = inMapStaticMapUdpResult;
    static constexpr auto mappedLocalAddress = inMapStaticMapUdpMappedLocalAddress;
    static constexpr const char* localProperty = "inMapStaticLocalUdpAddress";
    static constexpr const char* mappedProperty = "inMapStaticMappedLocalUdpAddress";
    static constexpr const char* failure = "inMapStaticMapUdpHasMappedLocalAddress(): false";
};

// How a kind of wrapper appears in a trace.
struct WrapperNames {
    const char* stream;
    const char* processFunction;
    const char* haltFunction;
};

template <class Mapping> struct WrapperClosure {
    using Address = typename Mapping::Address;

    const WrapperNames& names;
    Ref<TrStream> trace = tr::stream(names.stream);
    Ref<PbProcess> process;  // holds the closure until it is halted
    Ref<PbSignalable> signalable;
    Ref<typename Mapping::Map> mapping;  // until its result is taken
    Ref<Address> mappedAddress;
    pb::Latch isMapped;
    pb::Latch hasFailed;

    WrapperClosure(const WrapperNames& names, TrAnchor* optionalAnchor) : names(names) {
        trAnchorComplete(optionalAnchor, trace);
    }

    void startMapping(InMapStaticStack* staticStack, InStack* networkStack, Address* localAddress) {
        inMapStaticStackTraceCompleteAnchor(staticStack, tr::anchor(trace, TR_ANCHOR_ON));
        tr::set(trace, Mapping::localProperty, localAddress);
        mapping = Mapping::create(staticStack, networkStack, localAddress, tr::anchor(trace, TR_ANCHOR_USES));
    }

    void startProcess(void (*run)(PbObj*), PbObj* closure) {
        process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, closure, names.processFunction);
        signalable = pbSignalableCreateWithProcess(process);
        pbProcessSchedule(process);
    }

    // The next two are for the process.
    void fail(const char* reason) {
        tr::fail(trace, "[%lc()] %lc", names.processFunction, reason);
        hasFailed.set();
    }

    void followMapping() {
        if (!mapping) return;
        if (!Mapping::end(mapping)) {
            Mapping::endAddSignalable(mapping, signalable);
            return;
        }

        Ref<PbString> result = inMapStaticMapResultToString(Mapping::result(mapping));
        tr::set(trace, "inMapStaticMapResult", result);
        mappedAddress = Mapping::mappedLocalAddress(mapping);
        mapping = nullptr;
        if (!mappedAddress) {
            fail(Mapping::failure);
            return;
        }
        tr::set(trace, Mapping::mappedProperty, mappedAddress);
        isMapped.set();
    }

    // The entries that all three tables have.
    void halt() {
        tr::line(trace, "[%lc()]", names.haltFunction);
        pbProcessHalt(process);
    }

    New<Address> mappedLocalAddress() {
        if (!isMapped.isSet()) return nullptr;
        return mappedAddress;
    }

    void traceCompleteAnchor(TrAnchor* anchor) { trAnchorComplete(anchor, trace); }

    bool error() { return hasFailed.isSet(); }

    void errorAddSignalable(PbSignalable* waiter) { hasFailed.add(waiter); }

    void errorDelSignalable(PbSignalable* waiter) { hasFailed.del(waiter); }

    bool mapped() { return isMapped.isSet(); }

    void mappedAddSignalable(PbSignalable* waiter) { isMapped.add(waiter); }

    void mappedDelSignalable(PbSignalable* waiter) { isMapped.del(waiter); }
};

// An entry of a wrapper's table that the inner peer answers: forward<Closure, inUdpChannelPeerSendBytes>.
template <class Closure, auto function, class Result, class... Args> Result forward(PbObj* closure, Args... args) {
    PB_CHECK( closure );
    return function(pb::from<Closure>(closure)->inner, args...);
}
}  // namespace in
