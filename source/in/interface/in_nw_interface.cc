// An interface has two locks, so that readers never wait for the kernel. The kernel monitor is held around each poll
// and each change; it guards the link, and only its holder publishes a state. The state monitor, which may be entered
// inside it, guards the published state and the update signal.
#include "in/interface/in_nw_interface.h"
#include "in/interface/in_nw_kernel.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"
#include "unix/unix_error.h"

constexpr int64_t pollPeriod = 5000;  // milliseconds

struct InNwInterfaceImp : pb::Object<InNwInterfaceImp, in___sort_IN___NW_INTERFACE_IMP> {
    Ref<PbString> identifier;
    Ref<TrStream> trace = trStreamCreateCstr("IN_NW_INTERFACE", -1);
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "in___NwInterfaceImpProcessFunc");
    Ref<PbTimer> pollTimer = pbTimerCreateWithProcess(process);
    std::atomic<bool> isEndRequested = false;

    Ref<PbMonitor> kernelMonitor = pbMonitorCreate();
    in::kernel::Link link;

    Ref<PbMonitor> stateMonitor = pbMonitorCreate();
    Ref<InNwInterfaceState> state = inNwInterfaceStateCreate();
    Ref<PbSignal> updateSignal = pbSignalCreate();

    explicit InNwInterfaceImp(PbString* identifier) : identifier(identifier), link(pb::text(identifier), trace) {}

    static void run(PbObj* argument);

    // These need the kernel monitor.
    bool hasEnded() const { return inNwInterfaceStateEnd(state); }

    void poll();
    void readLayer2(Ref<InNwInterfaceState>* newState) const;
    void readLayer3(Ref<InNwInterfaceState>* newState) const;
    void publish(InNwInterfaceState* newState);
    void announce(InAddress* address);
};

PB_DEFINE_TYPE(InNwInterfaceImp, in___NwInterfaceImp, in, IN___NW_INTERFACE_IMP);

void InNwInterfaceImp::run(PbObj* argument) {
    InNwInterfaceImp* imp = in___NwInterfaceImpFrom(argument);
    pb::Guard guard(imp->kernelMonitor);
    if (imp->isEndRequested) {
        Ref<InNwInterfaceState> lastState = imp->state;
        inNwInterfaceStateSetEnd(&lastState, PB_TRUE);
        imp->publish(lastState);
        pbProcessHalt(imp->process);
        return;
    }
    imp->poll();
    pbTimerSchedule(imp->pollTimer, pollPeriod);
}

void InNwInterfaceImp::poll() {
    link.open();  // again, in case no descriptor was free before
    Ref<InNwInterfaceState> newState = inNwInterfaceStateCreate();
    inNwInterfaceStateSetDisplayName(&newState, identifier);
    readLayer2(&newState);
    readLayer3(&newState);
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

static void copyLayer3(Ref<InNwInterfaceState>* to, InNwInterfaceState* from) {
    for (InAddress* address : pb::elements<InAddress>(inNwInterfaceStateLayer3UnicastAddressesVector(from)))
        inNwInterfaceStateLayer3SetUnicastAddress(to, address);
    for (InNetwork* network : pb::elements<InNetwork>(inNwInterfaceStateLayer3NetworksVector(from)))
        inNwInterfaceStateLayer3SetNetwork(to, network);
}

// Asking for the addresses takes a descriptor. When none is free they are kept, or a flood of connections would take
// every stack's address away.
void InNwInterfaceImp::readLayer3(Ref<InNwInterfaceState>* newState) const {
    auto assigned = link.addresses();
    if (!assigned) {
        tr::fail(trace, "[in___NwInterfaceImpProcessFunc()] getifaddrs(): %~s", unixErrorErrnoToString().obj);
        copyLayer3(newState, state);
        return;
    }
    trStreamDelNotable(trace);
    for (const auto& [address, prefixLength] : *assigned) {
        if (!inAddressIsUnicast(address)) continue;
        inNwInterfaceStateLayer3SetUnicastAddress(newState, address);
        if (prefixLength == -1 || prefixLength == bitLength(address)) continue;
        inNwInterfaceStateLayer3SetNetwork(newState, Ref(inNetworkCreate(address, prefixLength)));
    }
}

void InNwInterfaceImp::publish(InNwInterfaceState* newState) {
    if (inNwInterfaceStateEquals(newState, state)) return;
    trStreamSetPropertyCstrStore(trace, "inNwInterfaceState", -1, Ref(inNwInterfaceStateStore(newState)));
    pb::Guard guard(stateMonitor);
    pb::replace(state, newState);
    pb::renew(updateSignal);
}

void InNwInterfaceImp::announce(InAddress* address) {
    if (!inAddressIsV4(address)) {
        trStreamTextFormatCstr(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] inAddressVersion(): %~s", -1,
                               inAddressVersionToString(inAddressVersion(address)).obj);
        return;
    }
    if (inNwInterfaceStateLayer2AddressesLength(state) == 0) {
        trStreamTextCstr(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] macAddress: null", -1);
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
    trStreamSetPropertyCstrString(imp->trace, "inNwIdentifier", -1, identifier);
    if (!imp->link.open())
        tr::fail(imp->trace, "[in___NwInterfaceImpCreate()] socket(): -1 (%~s)", unixErrorErrnoToString().obj);
    InNwInterfaceImp::run(imp);
    return imp;
}

void in___NwInterfaceImpSetEnd(InNwInterfaceImp* imp) {
    PB_CHECK( imp );
    if (imp->isEndRequested.exchange(true)) return;
    trStreamTextCstr(imp->trace, "[in___NwInterfaceImpSetEnd()]", -1);
    pbProcessSchedule(imp->process);
}

struct InNwInterface : pb::Object<InNwInterface, in___sort_IN_NW_INTERFACE> {
    Ref<InNwInterfaceImp> imp;

    explicit InNwInterface(InNwInterfaceImp* imp) : imp(imp) {}

    ~InNwInterface() { pbProcessHalt(imp->process); }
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

int in___NwInterfaceTryResolveInterfaceIndex(InNwInterface* nwi, int64_t* index) {
    InNwInterfaceImp* imp = impOf(nwi);
    pb::Guard guard(imp->kernelMonitor);
    int64_t found = imp->hasEnded() ? -1 : imp->link.index();
    if (index) *index = found;
    return found != -1;
}

int in___NwInterfaceTrySetStatus(InNwInterface* nwi, int64_t status) {
    InNwInterfaceImp* imp = impOf(nwi);
    PB_CHECK( IN_NW_INTERFACE_STATUS_OK( status ) );
    pb::Guard guard(imp->kernelMonitor);
    if (imp->hasEnded()) return false;
    trStreamTextFormatCstr(imp->trace, "[in___NwInterfaceImpTrySetStatus()] %~o", -1,
                           inNwInterfaceStatusToString(status).obj);
    return imp->link.setStatus(status);
}

int in___NwInterfaceTrySetLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress, InNetwork* optionalInNetwork) {
    InNwInterfaceImp* imp = impOf(nwi);
    PB_CHECK( inAddress );
    PB_CHECK( !optionalInNetwork || inNetworkContainsAddress( optionalInNetwork, inAddress ) );
    pb::Guard guard(imp->kernelMonitor);
    if (imp->hasEnded()) return false;
    trStreamTextFormatCstr(imp->trace, "[in___NwInterfaceImpTrySetLayer3UnicastAddress()] inAddress: %o", -1,
                           inAddressObj(inAddress));
    trStreamTextFormatCstr(imp->trace, "[in___NwInterfaceImpTrySetLayer3UnicastAddress()] optionalInNetwork: %o", -1,
                           inNetworkObj(optionalInNetwork));

    bool hasPrefixLength = optionalInNetwork && inNetworkHasPrefixLength(optionalInNetwork);
    int64_t prefixLength = hasPrefixLength ? inNetworkPrefixLength(optionalInNetwork) : bitLength(inAddress);
    if (!imp->link.addAddress(inAddress, prefixLength)) return false;
    imp->announce(inAddress);
    imp->poll();
    return true;
}

// The kernel is asked, not the published state, which may be seconds old and does not tell each address's prefix
// length. An IPv4 address can be there several times, with different ones.
int in___NwInterfaceTryDelLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress) {
    InNwInterfaceImp* imp = impOf(nwi);
    PB_CHECK( inAddress );
    pb::Guard guard(imp->kernelMonitor);
    if (imp->hasEnded()) return false;
    trStreamTextFormatCstr(imp->trace, "[in___NwInterfaceImpTryDelLayer3UnicastAddress()] inAddress: %o", -1,
                           inAddressObj(inAddress));

    auto assigned = imp->link.addresses();
    if (!assigned) {
        tr::fail(imp->trace, "[in___NwInterfaceImpTryDelLayer3UnicastAddress()] getifaddrs(): %~s",
                 unixErrorErrnoToString().obj);
        return false;
    }
    std::erase_if(*assigned, [inAddress](const auto& entry) { return !inAddressEquals(entry.address, inAddress); });
    if (assigned->empty())
        trStreamTextCstr(imp->trace,
                         "[in___NwInterfaceImpTryDelLayer3UnicastAddress()] "
                         "inNwInterfaceStateLayer3HasUnicastAddress(): false",
                         -1);
    for (const auto& [address, prefixLength] : *assigned)
        if (!imp->link.deleteAddress(address, prefixLength == -1 ? bitLength(address) : prefixLength)) return false;
    imp->poll();
    return true;
}
