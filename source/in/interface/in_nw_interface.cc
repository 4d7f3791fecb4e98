// An interface has two locks, so that readers never wait for the kernel. The kernel monitor is held around each poll
// and each change. The state monitor may be entered inside it.
#include "in/interface/in_nw_interface.h"
#include <net/if.h>
#include "in/interface/in_nw_kernel.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"
#include "unix/unix_error.h"

using in::kernel::Reading;

struct InNwInterfaceImp : pb::Object<InNwInterfaceImp, in___sort_IN___NW_INTERFACE_IMP> {
    Ref<PbString> identifier;
    Ref<TrStream> trace = tr::stream("IN_NW_INTERFACE");

    Ref<PbMonitor> kernelMonitor = pbMonitorCreate();
    in::kernel::Link link PB_GUARDED_BY(kernelMonitor);
    int64_t lastReading PB_GUARDED_BY(kernelMonitor) = 0;  // its number

    Ref<PbMonitor> stateMonitor = pbMonitorCreate();
    Ref<InNwInterfaceState> state = inNwInterfaceStateCreate();  // changed under both, and read under either
    Ref<PbSignal> updateSignal PB_GUARDED_BY(stateMonitor) = pbSignalCreate();

    explicit InNwInterfaceImp(PbString* identifier) : identifier(identifier), link(pb::text(identifier), trace) {}

    bool hasEnded() const PB_REQUIRES(kernelMonitor) { return inNwInterfaceStateEnd(state); }

    std::optional<Reading> takeReading() const;
    void poll(const std::optional<Reading>& reading) PB_REQUIRES(kernelMonitor);
    void readLayer2(Ref<InNwInterfaceState>* newState) const PB_REQUIRES(kernelMonitor);
    void readEntry(Ref<InNwInterfaceState>* newState, const Reading& reading) PB_REQUIRES(kernelMonitor);
    void publish(InNwInterfaceState* newState) PB_REQUIRES(kernelMonitor);
    void announce(InAddress* address) PB_REQUIRES(kernelMonitor);
};

PB_DEFINE_TYPE(InNwInterfaceImp, in___NwInterfaceImp, in, IN___NW_INTERFACE_IMP);

std::optional<Reading> InNwInterfaceImp::takeReading() const {
    std::optional<Reading> reading = in::kernel::takeReading();
    if (!reading) tr::fail(trace, "[in___NwInterfaceImpProcessFunc()] getifaddrs(): %~s", unixErrorErrnoToString());
    return reading;
}

// A reading takes a descriptor. When none is free the addresses are kept, or a flood of connections would take every
// stack's address away. They are also kept when the reading was begun before a change of our own.
void InNwInterfaceImp::poll(const std::optional<Reading>& reading) {
    link.open();  // again, in case no descriptor was free before
    bool isNews = reading && reading->number > lastReading;
    Ref<InNwInterfaceState> newState = state;
    if (isNews) newState = inNwInterfaceStateCreate();
    inNwInterfaceStateSetDisplayName(&newState, identifier);
    readLayer2(&newState);
    if (isNews) readEntry(&newState, *reading);
    publish(newState);
}

void InNwInterfaceImp::readLayer2(Ref<InNwInterfaceState>* newState) const {
    if (int64_t status = link.status(); status != -1) inNwInterfaceStateSetStatus(newState, status);
    if (Ref<InNwMacAddress> mac = link.macAddress())
        inNwInterfaceStateLayer2SetAddress(newState, Ref(inNwAddressCreateMac(mac)));
    if (int64_t mtu = link.mtu(); mtu != -1) inNwInterfaceStateLayer2SetMtu(newState, mtu);
    if (int64_t speed = link.bitsPerSecond(); speed != -1) {
        inNwInterfaceStateLayer2SetSpeedReceive(newState, speed);
        inNwInterfaceStateLayer2SetSpeedTransmit(newState, speed);
    }
}

static int64_t bitLength(InAddress* address) { return 8 * inAddressLength(address); }

// The kernel does not tell the status of an address label by its name, unless that has a colon.
void InNwInterfaceImp::readEntry(Ref<InNwInterfaceState>* newState, const Reading& reading) {
    lastReading = reading.number;
    trStreamDelNotable(trace);
    auto found = reading.entries.find(pb::text(identifier));
    if (found == reading.entries.end()) return;
    const auto& [status, addresses] = found->second;
    if (!inNwInterfaceStateHasStatus(*newState) && status != -1) inNwInterfaceStateSetStatus(newState, status);
    for (const auto& [address, prefixLength, isDuplicate] : addresses) {
        if (isDuplicate || !inAddressIsUnicast(address)) continue;
        inNwInterfaceStateLayer3SetUnicastAddress(newState, address);
        if (prefixLength == -1 || prefixLength == bitLength(address)) continue;
        inNwInterfaceStateLayer3SetNetwork(newState, Ref(inNetworkCreate(address, prefixLength)));
    }
}

void InNwInterfaceImp::publish(InNwInterfaceState* newState) {
    if (inNwInterfaceStateEquals(newState, state)) return;
    tr::set(trace, "inNwInterfaceState", inNwInterfaceStateStore(newState));
    pb::Guard guard(stateMonitor);
    pb::replace(state, newState);
    pb::renew(updateSignal);
}

void InNwInterfaceImp::announce(InAddress* address) {
    if (!inAddressIsV4(address)) {
        tr::line(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] inAddressVersion(): %~s",
                 inAddressVersionToString(inAddressVersion(address)));
        return;
    }
    if (inNwInterfaceStateLayer2AddressesLength(state) == 0) {
        tr::line(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] macAddress: null");
        return;
    }
    Ref<InNwAddress> layer2Address = inNwInterfaceStateLayer2AddressAt(state, 0);
    link.announce(address, Ref(inNwAddressMac(layer2Address)));
}

New<InNwInterfaceImp> in___NwInterfaceImpCreate(PbString* identifier, int canSetStatus, TrAnchor* optionalAnchor) {
    PB_CHECK( identifier );
    PB_CHECK( canSetStatus );
    Ref<InNwInterfaceImp> imp = pb::make<InNwInterfaceImp>(identifier);
    trAnchorComplete(optionalAnchor, imp->trace);
    tr::set(imp->trace, "inNwIdentifier", identifier);
    pb::Guard guard(imp->kernelMonitor);
    if (!imp->link.open())
        tr::fail(imp->trace, "[in___NwInterfaceImpCreate()] socket(): -1 (%~s)", unixErrorErrnoToString());
    return imp;
}

void in___NwInterfaceImpPoll(InNwInterfaceImp* imp, const std::optional<Reading>& optionalReading) {
    PB_CHECK( imp );
    pb::Guard guard(imp->kernelMonitor);
    imp->poll(optionalReading);
}

void in___NwInterfaceImpSetEnd(InNwInterfaceImp* imp) {
    PB_CHECK( imp );
    tr::line(imp->trace, "[in___NwInterfaceImpSetEnd()]");
    pb::Guard guard(imp->kernelMonitor);
    Ref<InNwInterfaceState> lastState = imp->state;
    inNwInterfaceStateSetEnd(&lastState, PB_TRUE);
    imp->publish(lastState);
}

struct InNwInterface : pb::Object<InNwInterface, in___sort_IN_NW_INTERFACE> {
    Ref<InNwInterfaceImp> imp;

    explicit InNwInterface(InNwInterfaceImp* imp) : imp(imp) {}
};

PB_DEFINE_TYPE(InNwInterface, inNwInterface, in, IN_NW_INTERFACE);

static InNwInterfaceImp* impOf(InNwInterface* nwi) {
    PB_CHECK( nwi );
    return nwi->imp;
}

New<InNwInterface> in___NwInterfaceCreate(InNwInterfaceImp* imp) {
    PB_CHECK( imp );
    return pb::make<InNwInterface>(imp);
}

void inNwInterfaceTraceCompleteAnchor(InNwInterface* nwi, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(nwi)->trace);
}

New<PbString> inNwInterfaceIdentifier(InNwInterface* nwi) { return impOf(nwi)->identifier; }

New<InNwInterfaceState> inNwInterfaceState(InNwInterface* nwi) {
    pb::Guard guard(impOf(nwi)->stateMonitor);
    return nwi->imp->state;
}

PB_UPDATE(inNwInterface, nwi, Update, imp->updateSignal, imp->stateMonitor);

// Sockets are opened with it, so it takes no lock that is held while the kernel keeps a poll waiting.
int in___NwInterfaceTryResolveInterfaceIndex(InNwInterface* nwi, int64_t* index) {
    bool hasEnded = inNwInterfaceStateEnd(Ref(inNwInterfaceState(nwi)));
    unsigned found = hasEnded ? 0 : if_nametoindex(pb::text(nwi->imp->identifier).c_str());
    if (index) *index = found == 0 ? -1 : int64_t(found);
    return found != 0;
}

int in___NwInterfaceTrySetStatus(InNwInterface* nwi, int64_t status) {
    InNwInterfaceImp* imp = impOf(nwi);
    PB_CHECK( IN_NW_INTERFACE_STATUS_OK( status ) );
    pb::Guard guard(imp->kernelMonitor);
    if (imp->hasEnded()) return false;
    tr::line(imp->trace, "[in___NwInterfaceImpTrySetStatus()] %~o", inNwInterfaceStatusToString(status));
    return imp->link.setStatus(status);
}

int in___NwInterfaceTrySetLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress, InNetwork* optionalInNetwork) {
    InNwInterfaceImp* imp = impOf(nwi);
    PB_CHECK( inAddress );
    PB_CHECK( !optionalInNetwork || inNetworkContainsAddress( optionalInNetwork, inAddress ) );
    pb::Guard guard(imp->kernelMonitor);
    if (imp->hasEnded()) return false;
    tr::line(imp->trace, "[in___NwInterfaceImpTrySetLayer3UnicastAddress()] inAddress: %o", inAddress);
    tr::line(imp->trace, "[in___NwInterfaceImpTrySetLayer3UnicastAddress()] optionalInNetwork: %o",
             inNetworkObj(optionalInNetwork));

    bool hasPrefixLength = optionalInNetwork && inNetworkHasPrefixLength(optionalInNetwork);
    int64_t prefixLength = hasPrefixLength ? inNetworkPrefixLength(optionalInNetwork) : bitLength(inAddress);
    if (!imp->link.addAddress(inAddress, prefixLength)) return false;
    imp->announce(inAddress);
    imp->poll(imp->takeReading());
    return true;
}

// The kernel is asked, not the published state, which may be seconds old and does not tell each address's prefix
// length. An IPv4 address can be there several times, with different ones.
int in___NwInterfaceTryDelLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress) {
    InNwInterfaceImp* imp = impOf(nwi);
    PB_CHECK( inAddress );
    pb::Guard guard(imp->kernelMonitor);
    if (imp->hasEnded()) return false;
    tr::line(imp->trace, "[in___NwInterfaceImpTryDelLayer3UnicastAddress()] inAddress: %o", inAddress);

    std::optional<Reading> reading = imp->takeReading();
    if (!reading) return false;
    std::vector<in::kernel::AssignedAddress> assigned = reading->entries[pb::text(imp->identifier)].addresses;
    std::erase_if(assigned, [inAddress](const auto& entry) { return !inAddressEquals(entry.address, inAddress); });
    if (assigned.empty())
        tr::line(imp->trace,
                 "[in___NwInterfaceImpTryDelLayer3UnicastAddress()] "
                 "inNwInterfaceStateLayer3HasUnicastAddress(): false");
    for (const auto& [address, prefixLength, isDuplicate] : assigned)
        if (!imp->link.deleteAddress(address, prefixLength == -1 ? bitLength(address) : prefixLength)) return false;
    imp->poll(imp->takeReading());
    return true;
}
