// There is no lock here. The creating thread works until a lookup has to be waited for, and the process from then on.
// Others read the result and the mapped address only when they have seen the end.
#include "in/map_static/in_map_static_map.h"
#include <optional>
#include "in/query/in_dns_query_addresses.h"
#include "in/stack/in_stack.h"
#include "pb/base/sync/pb_latch.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_process.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

// Does the work of one mapping for both protocols. start() either ends it at once or leaves it to
// a process that waits for the lookup; both ways lead through finish(). It is apart from the
// handles that callers hold because the process holds it too, and a handle must be able to go away
// while the process still exists.
struct InMapStaticMapImp : pb::Object<InMapStaticMapImp, in___sort_IN___MAP_STATIC_MAP_IMP> {
    Ref<TrStream> trace;
    Ref<InMapStaticStack> staticStack;
    // Taken once, in the constructor, so options given to the stack later don't affect this
    // mapping.
    Ref<InMapStaticOptions> options;
    Ref<InStack> networkStack;
    Ref<InTcpAddress> localTcpAddress;  // one of these two is set
    Ref<InUdpAddress> localUdpAddress;

    Ref<InDnsQueryAddresses> query;
    Ref<PbProcess> process;  // only if the query had to be waited for
    Ref<PbSignalable> signalable;

    int64_t result = -1;
    Ref<InTcpAddress> mappedTcpAddress;
    Ref<InUdpAddress> mappedUdpAddress;
    pb::Latch hasEnded;

    InMapStaticMapImp(const char* traceName, InMapStaticStack* stack, InStack* inStack, TrAnchor* optionalAnchor);

    // Needs one of the two local addresses, so the constructor can't use it: the create functions
    // fill them in only afterwards.
    New<InAddress> localAddress() const {
        return localTcpAddress ? inTcpAddressAddress(localTcpAddress) : inUdpAddressAddress(localUdpAddress);
    }

    void start();
    void startQuery(PbString* host);
    static void run(PbObj* argument);
    void finish(int64_t finalResult);

    // These return the result.
    int64_t takeAnswer();
    int64_t mapToOneOf(PbVector* addresses);
    int64_t mapTcp(InAddress* address);
    int64_t mapUdp(InAddress* address);
};

PB_DEFINE_TYPE(InMapStaticMapImp, in___MapStaticMapImp, in, IN___MAP_STATIC_MAP_IMP);

InMapStaticMapImp::InMapStaticMapImp(const char* traceName, InMapStaticStack* stack, InStack* inStack,
                                     TrAnchor* optionalAnchor)
    : trace(tr::stream(traceName)), staticStack(stack), networkStack(inStack) {
    PB_CHECK( stack );
    PB_CHECK( inStack );
    options = inMapStaticStackOptions(stack);
    trAnchorComplete(optionalAnchor, trace);
    inMapStaticStackTraceCompleteAnchor(stack, tr::anchor(trace, TR_ANCHOR_USES));
    inStackTraceCompleteAnchor(inStack, tr::anchor(trace, TR_ANCHOR_USES));
}

// Chooses by the kind of host: none ends the mapping with ERROR_HOST, an address is mapped at
// once, and other text is looked up as a domain name. The last step relies on the options
// accepting only domain names and addresses.
void InMapStaticMapImp::start() {
    tr::set(trace, "inLocalTcpAddress", pb::format("%o", localTcpAddress));
    tr::set(trace, "inLocalUdpAddress", pb::format("%o", localUdpAddress));
    tr::set(trace, "inLocalInAddress", localAddress());

    Ref<PbString> host = inMapStaticOptionsHost(options);
    tr::line(trace, "[in___MapStaticMapImpStateNull()] host: %s", host);
    if (!host) {
        finish(IN_MAP_STATIC_MAP_RESULT_ERROR_HOST);
    } else if (Ref<InAddress> address = inAddressTryCreateFromString(host)) {
        // A vector of one sends the address through the same version check as a DNS answer: an
        // IPv4 host for an IPv6 local address gives ERROR_IN_ADDRESS_VERSION.
        finish(mapToOneOf(Ref(pbVectorCreateFromObj(inAddressObj(address)))));
    } else {
        startQuery(host);
    }
}

void InMapStaticMapImp::startQuery(PbString* host) {
    query = inDnsQueryAddressesCreate(networkStack, host, tr::anchor(trace, TR_ANCHOR_USES));
    // An answer that is already there is taken on this thread. No process is made then, and the
    // handle has nothing to halt.
    if (inDnsQueryAddressesEnd(query)) {
        finish(takeAnswer());
        return;
    }
    process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "in___MapStaticMapImpProcessFunc");
    // run() uses the signalable, so it must exist before the process is scheduled.
    signalable = pbSignalableCreateWithProcess(process);
    pbProcessSchedule(process);
}

// While the query is open, a run only adds the signalable, which brings the process back for
// another look. The run that finds the query ended finishes the mapping.
void InMapStaticMapImp::run(PbObj* argument) {
    InMapStaticMapImp* imp = in___MapStaticMapImpFrom(argument);
    // finish() has dropped the query by then, so a late run must not touch it.
    if (imp->hasEnded.isSet()) return;
    if (inDnsQueryAddressesEnd(imp->query)) imp->finish(imp->takeAnswer());
    else inDnsQueryAddressesEndAddSignalable(imp->query, imp->signalable);
}

// Needs an ended query, and must run before finish(), which drops it. Passing the call as
// finish()'s argument ensures that order.
int64_t InMapStaticMapImp::takeAnswer() {
    tr::line(trace, "[in___MapStaticMapImpStateQuery()] inDnsQueryAddressesEnd(): true");
    if (!inDnsQueryAddressesError(query)) return mapToOneOf(Ref(inDnsQueryAddressesAddressesVector(query)));
    tr::fail(trace, "[in___MapStaticMapImpStateQuery()] inDnsQueryAddressesError(): true");
    return IN_MAP_STATIC_MAP_RESULT_ERROR_DNS;
}

// Only the first address of the local address's version is tried, as the port's outcome doesn't
// depend on the address. For an IPv4 local address, an answer of one IPv6 and then two IPv4
// addresses leads to the second entry. An empty vector gives ERROR_IN_ADDRESS_VERSION.
int64_t InMapStaticMapImp::mapToOneOf(PbVector* addresses) {
    tr::line(trace, "[in___MapStaticMapImpStateAddresses()] addresses: %o", addresses);
    int64_t version = inAddressVersion(Ref(localAddress()));
    for (InAddress* address : pb::elements<InAddress>(addresses))
        if (inAddressVersion(address) == version) return localTcpAddress ? mapTcp(address) : mapUdp(address);
    return IN_MAP_STATIC_MAP_RESULT_ERROR_IN_ADDRESS_VERSION;
}

namespace {
// A port mapping of either protocol.
struct PortShift {
    int64_t firstPort;
    int64_t count;
    // Added to the port; a negative offset shifts it down.
    int64_t offset;
};
}  // namespace

// The two overloads let mapPort() use one loop for both protocols.
static PortShift shiftOf(InMapStaticTcpPortMapping* mapping) {
    Ref<InTcpPortRange> range = inMapStaticTcpPortMappingPortRange(mapping);
    return {inTcpPortRangeFirstPort(range), inTcpPortRangeCount(range), inMapStaticTcpPortMappingOffset(mapping)};
}

static PortShift shiftOf(InMapStaticUdpPortMapping* mapping) {
    Ref<InUdpPortRange> range = inMapStaticUdpPortMappingPortRange(mapping);
    return {inUdpPortRangeFirstPort(range), inUdpPortRangeCount(range), inMapStaticUdpPortMappingOffset(mapping)};
}

// Returns nothing if there are mappings, but none holds the port.
template <class Mapping> static std::optional<int64_t> mapPort(int64_t port, Ref<PbVector> mappings) {
    constexpr int64_t portCount = 65535;  // there is no port 0
    // Without this, an empty vector would fall through to the end and count as a port that no
    // mapping holds.
    if (pbVectorLength(mappings) == 0) return port;
    for (Mapping* mapping : pb::elements<Mapping>(mappings)) {
        PortShift shift = shiftOf(mapping);
        // First port 5000 with count 10 holds 5000 to 5009. The shift counts ports from 0, so that
        // the result wraps around within 1 to 65535: port 5060 with offset 1000 gives 6060, port
        // 65535 with offset 1 gives (65534 + 1 + 65535) % 65535 + 1 = 1, and port 1 with offset -1
        // gives 65535. Adding portCount keeps the dividend from being negative for offsets down to
        // -65535; % would otherwise keep the minus sign.
        if (port >= shift.firstPort && port < shift.firstPort + shift.count)
            return (port - 1 + shift.offset + portCount) % portCount + 1;
    }
    return std::nullopt;
}

// Joins the host's address with the shifted port. If no range holds the port, mappedTcpAddress
// stays null.
int64_t InMapStaticMapImp::mapTcp(InAddress* address) {
    std::optional<int64_t> port = mapPort<InMapStaticTcpPortMapping>(inTcpAddressPort(localTcpAddress),
                                                                     inMapStaticOptionsTcpPortMappingsVector(options));
    if (!port) return IN_MAP_STATIC_MAP_RESULT_ERROR_PORT;
    mappedTcpAddress = inTcpAddressCreate(address, *port);
    tr::set(trace, "inMappedLocalTcpAddress", mappedTcpAddress);
    return IN_MAP_STATIC_MAP_RESULT_MAPPED;
}

// Reads the UDP mappings only: a TCP mapping for the same port number has no effect here.
int64_t InMapStaticMapImp::mapUdp(InAddress* address) {
    std::optional<int64_t> port = mapPort<InMapStaticUdpPortMapping>(inUdpAddressPort(localUdpAddress),
                                                                     inMapStaticOptionsUdpPortMappingsVector(options));
    if (!port) return IN_MAP_STATIC_MAP_RESULT_ERROR_PORT;
    mappedUdpAddress = inUdpAddressCreate(address, *port);
    tr::set(trace, "inMappedLocalUdpAddress", mappedUdpAddress);
    return IN_MAP_STATIC_MAP_RESULT_MAPPED;
}

// Runs once per mapping, since start() takes a single branch and run() checks hasEnded first.
void InMapStaticMapImp::finish(int64_t finalResult) {
    result = finalResult;
    query = nullptr;
    if (result != IN_MAP_STATIC_MAP_RESULT_MAPPED) trStreamSetNotable(trace);
    tr::set(trace, "inMapStaticMapResult", inMapStaticMapResultToString(result));
    // Must come last: other threads read the result and the mapped address without a lock once
    // they see the latch set.
    hasEnded.set();
}

namespace {
// What a caller holds. The process holds the mapping and the mapping holds the process, so neither
// would go away by itself; the end of the handle halts the process and so breaks that circle.
template <class T, PbSort& sortOfT> struct Handle : pb::Object<T, sortOfT> {
    Ref<InMapStaticMapImp> imp;

    ~Handle() {
        tr::line(imp->trace, "[in___MapStaticMapImpHalt()]");
        // Null if no lookup had to be waited for. It is set, if at all, before the create function
        // returns the handle, so it can be read here without a lock.
        if (imp->process) pbProcessHalt(imp->process);
    }
};
}  // namespace

template <class Map> static InMapStaticMapImp& impOf(Map* map) {
    PB_CHECK( map );
    return *map->imp;
}

// A handle type for each protocol keeps a UDP mapping from being passed to the TCP functions,
// though the work behind both is the same.
struct InMapStaticMapTcp : Handle<InMapStaticMapTcp, in___sort_IN_MAP_STATIC_MAP_TCP> {};

PB_DEFINE_TYPE(InMapStaticMapTcp, inMapStaticMapTcp, in, IN_MAP_STATIC_MAP_TCP);

// The local address must be in place before start(), which reads it and may already finish the
// mapping.
New<InMapStaticMapTcp> inMapStaticMapTcpCreate(InMapStaticStack* stack, InStack* inStack, InTcpAddress* localAddress,
                                               TrAnchor* optionalAnchor) {
    PB_CHECK( localAddress );
    Ref<InMapStaticMapTcp> map = pb::make<InMapStaticMapTcp>();
    map->imp = pb::make<InMapStaticMapImp>("IN_MAP_STATIC_MAP_TCP", stack, inStack, optionalAnchor);
    map->imp->localTcpAddress = localAddress;
    map->imp->start();
    return map;
}

void inMapStaticMapTcpTraceCompleteAnchor(InMapStaticMapTcp* map, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(map).trace);
}

New<InMapStaticStack> inMapStaticMapTcpStack(InMapStaticMapTcp* map) { return impOf(map).staticStack; }

New<InStack> inMapStaticMapTcpInStack(InMapStaticMapTcp* map) { return impOf(map).networkStack; }

New<InTcpAddress> inMapStaticMapTcpLocalAddress(InMapStaticMapTcp* map) { return impOf(map).localTcpAddress; }

PB_EVENT(inMapStaticMapTcp, map, End, imp->hasEnded);

// Looks at the latch first, so that a result the process is still writing is not read.
int64_t inMapStaticMapTcpResult(InMapStaticMapTcp* map) { return inMapStaticMapTcpEnd(map) ? map->imp->result : -1; }

int inMapStaticMapTcpHasResult(InMapStaticMapTcp* map) { return inMapStaticMapTcpEnd(map); }

// Null has two meanings, still running or failed; inMapStaticMapTcpHasResult() tells them apart.
New<InTcpAddress> inMapStaticMapTcpMappedLocalAddress(InMapStaticMapTcp* map) {
    if (!inMapStaticMapTcpEnd(map)) return nullptr;
    return map->imp->mappedTcpAddress;
}

// Also false while the mapping is running, because the result is then -1 and MAPPED is 0.
int inMapStaticMapTcpHasMappedLocalAddress(InMapStaticMapTcp* map) {
    return inMapStaticMapTcpResult(map) == IN_MAP_STATIC_MAP_RESULT_MAPPED;
}

struct InMapStaticMapUdp : Handle<InMapStaticMapUdp, in___sort_IN_MAP_STATIC_MAP_UDP> {};

PB_DEFINE_TYPE(InMapStaticMapUdp, inMapStaticMapUdp, in, IN_MAP_STATIC_MAP_UDP);

// Sets only localUdpAddress, which is what makes mapToOneOf() choose mapUdp().
New<InMapStaticMapUdp> inMapStaticMapUdpCreate(InMapStaticStack* stack, InStack* inStack, InUdpAddress* localAddress,
                                               TrAnchor* optionalAnchor) {
    PB_CHECK( localAddress );
    Ref<InMapStaticMapUdp> map = pb::make<InMapStaticMapUdp>();
    map->imp = pb::make<InMapStaticMapImp>("IN_MAP_STATIC_MAP_UDP", stack, inStack, optionalAnchor);
    map->imp->localUdpAddress = localAddress;
    map->imp->start();
    return map;
}

void inMapStaticMapUdpTraceCompleteAnchor(InMapStaticMapUdp* map, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(map).trace);
}

New<InMapStaticStack> inMapStaticMapUdpStack(InMapStaticMapUdp* map) { return impOf(map).staticStack; }

New<InStack> inMapStaticMapUdpInStack(InMapStaticMapUdp* map) { return impOf(map).networkStack; }

New<InUdpAddress> inMapStaticMapUdpLocalAddress(InMapStaticMapUdp* map) { return impOf(map).localUdpAddress; }

PB_EVENT(inMapStaticMapUdp, map, End, imp->hasEnded);

int64_t inMapStaticMapUdpResult(InMapStaticMapUdp* map) { return inMapStaticMapUdpEnd(map) ? map->imp->result : -1; }

int inMapStaticMapUdpHasResult(InMapStaticMapUdp* map) { return inMapStaticMapUdpEnd(map); }

// The process may fill in the address shortly before the latch is set, so the latch decides
// whether it may be read.
New<InUdpAddress> inMapStaticMapUdpMappedLocalAddress(InMapStaticMapUdp* map) {
    if (!inMapStaticMapUdpEnd(map)) return nullptr;
    return map->imp->mappedUdpAddress;
}

int inMapStaticMapUdpHasMappedLocalAddress(InMapStaticMapUdp* map) {
    return inMapStaticMapUdpResult(map) == IN_MAP_STATIC_MAP_RESULT_MAPPED;
}
