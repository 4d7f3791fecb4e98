#include "in/stack/in_nw_util.h"
#include <set>
#include <vector>
#include "in/interface/in_nw_interfaces.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

void in___NwUtilInterfacesUpdateAddSignalable(PbSignalable* signalable) {
    inNwInterfacesUpdateAddSignalable(signalable);
    for (InNwInterface* interface : pb::elements<InNwInterface>(inNwInterfacesVector()))
        inNwInterfaceUpdateAddSignalable(interface, signalable);
}

void in___NwUtilInterfacesUpdateDelSignalable(PbSignalable* signalable) {
    inNwInterfacesUpdateDelSignalable(signalable);
    for (InNwInterface* interface : pb::elements<InNwInterface>(inNwInterfacesVector()))
        inNwInterfaceUpdateDelSignalable(interface, signalable);
}

namespace {
// An interface with its state, which is read once so that all steps of a choice see the same.
struct Snapshot {
    Ref<InNwInterface> interface;
    Ref<InNwInterfaceState> state;

    bool isNamed(PbString* name) const { return name && pbStringEquals(Ref(inNwInterfaceIdentifier(interface)), name); }

    bool holds(InAddress* address) const {
        return address && inNwInterfaceStateLayer3HasUnicastAddress(state, address);
    }
};
}  // namespace

static std::vector<Snapshot> takeSnapshots() {
    std::vector<Snapshot> snapshots;
    for (InNwInterface* interface : pb::elements<InNwInterface>(inNwInterfacesVector()))
        snapshots.push_back({interface, inNwInterfaceState(interface)});
    return snapshots;
}

// The addresses of the interface with this name, or of all interfaces when it is null.
static std::set<Ref<InAddress>> gatherAddresses(const std::vector<Snapshot>& snapshots, PbString* name) {
    std::set<Ref<InAddress>> addresses;
    for (const Snapshot& snapshot : snapshots) {
        if (name && !snapshot.isNamed(name)) continue;
        Ref<PbVector> held = inNwInterfaceStateLayer3UnicastAddressesVector(snapshot.state);
        for (InAddress* address : pb::elements<InAddress>(held)) addresses.insert(address);
    }
    return addresses;
}

static bool fits(InAddress* candidate, InOptions* opt) {
    if (inOptionsHasAddressVersion(opt) && inAddressVersion(candidate) != inOptionsAddressVersion(opt)) return false;
    Ref<InNetwork> network = inOptionsNetwork(opt);
    if (network && !inNetworkContainsAddress(network, candidate)) return false;
    Ref<InAddress> address = inOptionsAddress(opt);
    if (address && !inAddressEquals(address, candidate)) return false;
    return !(inOptionsFlags(opt) & IN_FLAG_LOOPBACK_ONLY) || inAddressIsLoopback(candidate);
}

// Being the current address counts less than being of a better kind.
static int scoreOf(InAddress* candidate, InAddress* currentAddress) {
    int score = currentAddress && inAddressEquals(candidate, currentAddress) ? 1 : 0;
    if (inAddressIsLoopback(candidate)) return score + 2;
    if (inAddressIsLinkLocalUnicast(candidate)) return score + 4;
    return score + 8;
}

static New<InAddress> chooseAddress(const std::set<Ref<InAddress>>& candidates, InOptions* opt,
                                    InAddress* currentAddress) {
    Ref<InAddress> best;
    int bestScore = 0;
    for (InAddress* candidate : candidates) {
        int score = scoreOf(candidate, currentAddress);
        if (score <= bestScore || !fits(candidate, opt)) continue;
        best = candidate;
        bestScore = score;
    }
    return best;
}

void in___NwUtilFindAddressAndInterface(InOptions* opt, InAddress* currentAddress,
                                        InNwInterface* currentPrimaryInterface, Ref<InAddress>* address,
                                        Ref<InNwInterface>* primaryInterface, Ref<PbVector>* interfacesVector) {
    PB_CHECK( opt );
    PB_CHECK( address );
    PB_CHECK( primaryInterface );
    PB_CHECK( interfacesVector );
    std::vector<Snapshot> snapshots = takeSnapshots();
    Ref<PbString> name = inOptionsInterface(opt);
    Ref<InAddress> chosen = chooseAddress(gatherAddresses(snapshots, name), opt, currentAddress);

    // The primary interface is the named one, else the current one, else the first. The current one is known by its
    // object: its identifier may belong to a successor by now.
    Ref<PbVector> interfaces = pbVectorCreate();
    InNwInterface* primary = nullptr;
    for (const Snapshot& snapshot : snapshots) {
        if (!snapshot.isNamed(name) && !snapshot.holds(chosen)) continue;
        pbVectorAppendObj(&interfaces, inNwInterfaceObj(snapshot.interface));
        bool isPreferred = name ? snapshot.isNamed(name) : snapshot.interface == currentPrimaryInterface;
        if (!primary || isPreferred) primary = snapshot.interface;
    }

    pb::replace(*address, chosen);
    pb::replace(*primaryInterface, primary);
    pb::replace(*interfacesVector, interfaces);
}

New<PbVector> in___NwUtilGatherLayer3UnicastAddressesVector() {
    Ref<PbVector> vector = pbVectorCreate();
    for (InAddress* address : gatherAddresses(takeSnapshots(), nullptr))
        pbVectorAppendObj(&vector, inAddressObj(address));
    return vector;
}
