// RFC 3263 without NAPTR: first the SRV records of all allowed transports, then the addresses of their targets and of
// the host itself. siptp_locator.h tells what the monitor guards.
#include "siptp/locate/siptp_locate_host.h"
#include "cry/cry.h"
#include "in/in.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/sipsn.h"
#include "siptp/component/siptp_component.h"
#include "siptp/locate/siptp_locator.h"
#include "siptp/location/siptp_locate_filter.h"
#include "siptp/location/siptp_location.h"
#include "tr/tr.h"

// A stranger's name server can give thousands of SRV targets with thousands of addresses each, and every pair would be
// a location. Those behind these limits are ignored.
constexpr size_t mostTargetsOfATransport = 64;
constexpr int64_t mostAddressesOfATarget = 64;

namespace {
struct Service {
    int64_t transport;
    int64_t disablingFlag;
    const char* allowedText;
    const char* srvFormat = nullptr;  // null for a transport that is never located
    const char* srvAnnotation = nullptr;
    const char* addressesAnnotation = nullptr;
};

// In the order of the locations.
constexpr Service services[] = {
    {SIPBN_TRANSPORT_UDP, SIPTP_FLAG_DISABLE_UDP, "allowUdp", "_sip._udp.%s", "siptpLocateQuerySrvUdp",
     "siptpLocateQueryAddressesUdp"},
    {SIPBN_TRANSPORT_TCP, SIPTP_FLAG_DISABLE_TCP, "allowTcp", "_sip._tcp.%s", "siptpLocateQuerySrvTcp",
     "siptpLocateQueryAddressesTcp"},
    {SIPBN_TRANSPORT_TLS, SIPTP_FLAG_DISABLE_TLS, "allowTls", "_sips._tcp.%s", "siptpLocateQuerySrvTls",
     "siptpLocateQueryAddressesTls"},
    {SIPBN_TRANSPORT_WS, SIPTP_FLAG_DISABLE_WS, "allowWs"},
    {SIPBN_TRANSPORT_WSS, SIPTP_FLAG_DISABLE_WSS, "allowWss"},
};

struct Target {
    int64_t port;
    Ref<InDnsQueryAddresses> query;

    // Null when it has none.
    Ref<PbVector> addresses() const {
        Ref<PbVector> all = inDnsQueryAddressesAddressesVector(query);
        if (!all || pbVectorLength(all) <= mostAddressesOfATarget) return all;
        return pbVectorCreateFromLeading(all, mostAddressesOfATarget);
    }
};

// The search for one allowed transport.
struct Search {
    const Service* service;
    Ref<InDnsQuerySrv> srvQuery = {};
    std::vector<Target> targets = {};
};
}  // namespace

static void runLocator(PbObj* argument);

struct SiptpLocateHostImp : pb::Object<SiptpLocateHostImp, siptp___sort_SIPTP___LOCATE_HOST_IMP> {
    siptp::Locator locator;
    const Ref<PbString> host;
    const Ref<InAddress> hostAddress;  // null when the host is a name
    const int64_t port;
    const int64_t transport;
    const int64_t flags;

    Ref<InStack> stack;
    Ref<InAddress> stackAddress;
    std::vector<Search> searches;
    Ref<InDnsQueryAddresses> hostQuery;  // made when all SRV queries have ended

    SiptpLocateHostImp(SiptpComponent* comp, PbString* host, int64_t port, int64_t transport, int64_t flags,
                       TrAnchor* optionalAnchor)
        : locator("SIPTP_LOCATE_HOST", comp, optionalAnchor, {runLocator, this, "siptp___LocateHostImpProcessFunc"}),
          host(host),
          hostAddress(inAddressTryCreateFromHost(host)),
          port(port),
          transport(transport),
          flags(siptpLocateFlagsNormalize(flags)) {}

    void start() PB_REQUIRES(locator.monitor) {
        traceQuestion();
        siptp::Network network = siptp::networkOf(locator.component);
        stack = network.stack;
        stackAddress = network.address;
        chooseTransports(network.componentFlags);
        if (!stack) return locator.fail("[siptp___LocateHostImpCreate()] inStack: NULL");
        if (!stackAddress) return locator.fail("[siptp___LocateHostImpCreate()] inAddress: NULL");
        tr::line(locator.trace, "[siptp___LocateHostImpCreate()] inAddress: %o", stackAddress);

        if (hostAddress) return finish();
        if (!inDnsIdnaDomainNameOk(host)) return locator.succeed(Ref(pbVectorCreate()));
        if (usesSrv(network.componentFlags)) askForSrvRecords();
        advance();
    }

    void traceQuestion() {
        TrStream* trace = locator.trace;
        tr::set(trace, "siptpLocateHost", host);
        if (port != -1) tr::set(trace, "siptpLocatePort", port);
        if (transport != SIPBN_TRANSPORT_INVALID)
            tr::set(trace, "siptpLocateTransport", sipbnTransportToString(transport));
        tr::set(trace, "siptpLocateFlags", siptpLocateFlagsToString(flags));
    }

    bool allows(const Service& service, int64_t componentFlags) const {
        if (transport != SIPBN_TRANSPORT_INVALID) return service.transport == transport;
        if (componentFlags & service.disablingFlag) return false;
        return !(flags & SIPTP_LOCATE_FLAG_SECURE) || sipbnTransportIsSecure(service.transport);
    }

    void chooseTransports(int64_t componentFlags) {
        for (const Service& service : services) {
            bool isAllowed = allows(service, componentFlags);
            tr::line(locator.trace, "[siptp___LocateHostImpCreate()] %lc: %b", service.allowedText, isAllowed);
            if (isAllowed && service.srvFormat) searches.push_back({&service});
        }
    }

    bool usesSrv(int64_t componentFlags) const {
        if (componentFlags & SIPTP_FLAG_DISABLE_SRV || flags & SIPTP_LOCATE_FLAG_DISABLE_SRV) return false;
        return port == -1 || componentFlags & SIPTP_FLAG_FORCE_SRV;
    }

    void askForSrvRecords() {
        for (Search& search : searches) {
            Ref<PbString> name = pbStringCreateFromFormatCstr(search.service->srvFormat, -1, pbStringObj(host));
            search.srvQuery = inDnsQuerySrvCreate(
                stack, name, tr::anchor(locator.trace, TR_ANCHOR_USES, search.service->srvAnnotation));
        }
    }

    void askForTargets(Search& search) {
        for (int64_t i = 0; i < inDnsQuerySrvDataInSrvsLength(search.srvQuery); ++i) {
            if (search.targets.size() == mostTargetsOfATransport) return;
            Ref<InDnsDataInSrv> record = inDnsQuerySrvDataInSrvAt(search.srvQuery, i);
            Ref<PbString> target = inDnsDataInSrvTarget(record);
            int64_t targetPort = inDnsDataInSrvPort(record);
            if (!target || !inDnsIdnaDomainNameOk(target) || !sipsnPortOk(targetPort)) continue;
            std::string annotation = search.service->addressesAnnotation + std::to_string(search.targets.size());
            Ref<TrAnchor> anchor = tr::anchor(locator.trace, TR_ANCHOR_USES, annotation.c_str());
            search.targets.push_back({targetPort, inDnsQueryAddressesCreate(stack, target, anchor)});
        }
    }

    // If it has not, the process runs when it has.
    bool hasEnded(InDnsQueryAddresses* query) {
        if (inDnsQueryAddressesEnd(query)) return true;
        inDnsQueryAddressesEndAddSignalable(query, locator.process.signalable());
        return false;
    }

    void advance() PB_REQUIRES(locator.monitor) {
        if (!hostQuery) {
            for (const Search& search : searches)
                if (search.srvQuery && !inDnsQuerySrvEnd(search.srvQuery))
                    return inDnsQuerySrvEndAddSignalable(search.srvQuery, locator.process.signalable());
            for (Search& search : searches)
                if (search.srvQuery) askForTargets(search);
            hostQuery = inDnsQueryAddressesCreate(
                stack, host, tr::anchor(locator.trace, TR_ANCHOR_USES, "siptpLocateQueryAddressesHost"));
        }
        for (const Search& search : searches)
            for (const Target& target : search.targets)
                if (!hasEnded(target.query)) return;
        if (hasEnded(hostQuery)) finish();
    }

    // A TLS peer must be the host that was asked for, whatever name an SRV record has led to.
    Ref<CryX509Sans> acceptableNames() const {
        if (hostAddress) return siptp::sansOf(hostAddress);
        Ref<CryX509Sans> sans = cryX509SansCreate();
        cryX509SansSet(&sans, Ref(cryX509SanCreateDnsName(host)));
        return sans;
    }

    void append(Ref<PbVector>* locations, const Search& search, Ref<PbVector> optionalAddresses,
                int64_t optionalPort) const {
        if (!optionalAddresses) return;
        int64_t searched = search.service->transport;
        for (InAddress* address : pb::elements<InAddress>(optionalAddresses)) {
            Ref<SiptpLocation> location = siptpLocationCreate(Ref(siptpAddressCreate(searched, address, optionalPort)));
            if (searched == SIPBN_TRANSPORT_TLS) siptpLocationSetSans(&location, acceptableNames());
            pbVectorAppendObj(locations, siptpLocationObj(location));
        }
    }

    // Null when the host has none.
    Ref<PbVector> hostAddresses() const {
        if (!hostAddress) return inDnsQueryAddressesAddressesVector(hostQuery);
        Ref<PbVector> addresses = pbVectorCreate();
        pbVectorAppendObj(&addresses, inAddressObj(hostAddress));
        return addresses;
    }

    void finish() PB_REQUIRES(locator.monitor) {
        Ref<PbVector> locations = pbVectorCreate();
        for (const Search& search : searches)
            for (const Target& target : search.targets) append(&locations, search, target.addresses(), target.port);
        if (pbVectorLength(locations) == 0)
            for (const Search& search : searches) append(&locations, search, hostAddresses(), port);

        siptp___LocateFilterIncompatible(&locations, stackAddress);
        siptp___LocateFilterDuplicates(&locations);
        locator.succeed(locations);
    }
};

PB_DEFINE_TYPE(SiptpLocateHostImp, siptp___LocateHostImp, siptp, SIPTP___LOCATE_HOST_IMP);

static void runLocator(PbObj* argument) {
    SiptpLocateHostImp* imp = siptp___LocateHostImpFrom(argument);
    pb::Guard guard(imp->locator.monitor);
    if (imp->locator.isAtWork()) imp->advance();
}

struct SiptpLocateHost : pb::Object<SiptpLocateHost, siptp___sort_SIPTP_LOCATE_HOST> {
    const Ref<SiptpLocateHostImp> imp;

    explicit SiptpLocateHost(SiptpLocateHostImp* imp) : imp(imp) {}

    ~SiptpLocateHost() { imp->locator.halt("[siptp___LocateHostImpHalt()]"); }
};

PB_DEFINE_TYPE(SiptpLocateHost, siptpLocateHost, siptp, SIPTP_LOCATE_HOST);

New<SiptpLocateHost> siptpLocateHostCreate(SiptpComponent* comp, PbString* host, int64_t optionalPort,
                                           int64_t optionalTransport, int64_t flags, TrAnchor* optionalAnchor) {
    PB_CHECK( comp );
    PB_CHECK( sipsnHostOk( host ) );
    PB_CHECK( optionalPort == -1 || sipsnPortOk( optionalPort ) );
    PB_CHECK( optionalTransport == SIPBN_TRANSPORT_INVALID || SIPBN_TRANSPORT_OK( optionalTransport ) );
    Ref<SiptpLocateHostImp> imp =
        pb::make<SiptpLocateHostImp>(comp, host, optionalPort, optionalTransport, flags, optionalAnchor);
    pb::Guard guard(imp->locator.monitor);
    imp->start();
    return pb::make<SiptpLocateHost>(imp);
}

static SiptpLocateHostImp* impOf(SiptpLocateHost* loc) {
    PB_CHECK( loc );
    return loc->imp;
}

void siptpLocateHostTraceCompleteAnchor(SiptpLocateHost* loc, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(loc)->locator.trace);
}

New<SiptpComponent> siptpLocateHostComponent(SiptpLocateHost* loc) { return impOf(loc)->locator.component; }

New<PbString> siptpLocateHostHost(SiptpLocateHost* loc) { return impOf(loc)->host; }

int64_t siptpLocateHostPort(SiptpLocateHost* loc) { return impOf(loc)->port; }

int siptpLocateHostHasPort(SiptpLocateHost* loc) { return impOf(loc)->port != -1; }

int64_t siptpLocateHostTransport(SiptpLocateHost* loc) { return impOf(loc)->transport; }

int siptpLocateHostHasTransport(SiptpLocateHost* loc) { return impOf(loc)->transport != SIPBN_TRANSPORT_INVALID; }

int64_t siptpLocateHostFlags(SiptpLocateHost* loc) { return impOf(loc)->flags; }

PB_EVENT(siptpLocateHost, loc, End, imp->locator.end);
PB_EVENT(siptpLocateHost, loc, Error, imp->locator.error);

New<PbVector> siptpLocateHostLocations(SiptpLocateHost* loc) { return impOf(loc)->locator.locations(); }

int siptpLocateHostHasLocations(SiptpLocateHost* loc) { return Ref(siptpLocateHostLocations(loc)) != nullptr; }
