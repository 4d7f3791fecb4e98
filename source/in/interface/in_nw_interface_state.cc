#include "in/interface/in_nw_interface_state.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"

// An ordered set of values: a dictionary in which each is its own key. Copies share it until one of them is changed.
template <class T> struct ValueSet {
    Ref<PbDict> dict = pbDictCreate();

    static PbObj* key(T* value) {
        PB_CHECK( value );
        return reinterpret_cast<PbObj*>(value);
    }

    New<PbVector> vector() const { return pbDictKeysVector(dict); }

    int64_t length() const { return pbDictLength(dict); }

    New<T> at(int64_t idx) const { return New(pb::from<T>(pbDictKeyAt(dict, idx).obj)); }

    bool has(T* value) const { return pbDictHasObjKey(dict, key(value)); }

    void add(T* value) { pbDictSetObjKey(&dict, key(value), key(value)); }

    void remove(T* value) { pbDictDelObjKey(&dict, key(value)); }

    auto operator<=>(const ValueSet&) const = default;
};

struct InNwInterfaceState : pb::Object<InNwInterfaceState, in___sort_IN_NW_INTERFACE_STATE> {
    bool end = false;
    Ref<PbString> displayName;
    int64_t status = -1;
    int64_t flags = 0;
    ValueSet<InNwAddress> layer2Addresses;
    int64_t mtu = -1;
    int64_t speedReceive = -1;
    int64_t speedTransmit = -1;
    ValueSet<InAddress> unicastAddresses;
    ValueSet<InNetwork> networks;

    auto operator<=>(const InNwInterfaceState&) const = default;
};

PB_DEFINE_TYPE(InNwInterfaceState, inNwInterfaceState, in, IN_NW_INTERFACE_STATE);

New<InNwInterfaceState> inNwInterfaceStateCreate() { return pb::make<InNwInterfaceState>(); }

New<InNwInterfaceState> inNwInterfaceStateCreateFrom(InNwInterfaceState* source) {
    PB_CHECK( source );
    return pb::make<InNwInterfaceState>(*source);
}

New<PbStore> inNwInterfaceStateStore(InNwInterfaceState* state) {
    PB_CHECK( state );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "end", state->end);
    pb::put(&store, "displayName", state->displayName);
    pb::put(&store, "status", state->status, inNwInterfaceStatusToString);
    pb::put(&store, "flags", state->flags, inNwInterfaceFlagsToString);
    pb::put(&store, "layer2Addresses", Ref(pb::storeEach(state->layer2Addresses.vector(), inNwAddressStore)));
    if (state->mtu != -1) pb::put(&store, "layer2Mtu", state->mtu);
    if (state->speedReceive != -1) pb::put(&store, "layer2SpeedReceive", state->speedReceive);
    if (state->speedTransmit != -1) pb::put(&store, "layer2SpeedTransmit", state->speedTransmit);
    pb::put(&store, "layer3UnicastAddresses", Ref(pb::storeEach(state->unicastAddresses.vector(), inAddressToString)));
    pb::put(&store, "layer3Networks", Ref(pb::storeEach(state->networks.vector(), inNetworkToString)));
    return store;
}

static void restoreSets(InNwInterfaceState* state, PbStore* store) {
    for (InNwAddress* address : pb::restoreEach(store, "layer2Addresses", inNwAddressTryRestore))
        state->layer2Addresses.add(address);
    for (InAddress* address : pb::restoreEach(store, "layer3UnicastAddresses", inAddressTryCreateFromString))
        if (inAddressIsUnicast(address)) state->unicastAddresses.add(address);
    for (InNetwork* network : pb::restoreEach(store, "layer3Networks", inNetworkTryCreateFromString))
        state->networks.add(network);
}

New<InNwInterfaceState> inNwInterfaceStateRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InNwInterfaceState> state = inNwInterfaceStateCreate();
    auto isNotNegative = [](int64_t number) { return number >= 0; };
    pb::take(store, "end", state->end);
    pb::take(store, "displayName", state->displayName);
    pb::restore(store, "status", state->status, inNwInterfaceStatusFromString);
    pb::restore(store, "flags", state->flags, inNwInterfaceFlagsFromString);
    pb::take(store, "layer2Mtu", state->mtu, isNotNegative);
    pb::take(store, "layer2SpeedReceive", state->speedReceive, isNotNegative);
    pb::take(store, "layer2SpeedTransmit", state->speedTransmit, isNotNegative);
    restoreSets(state, store);
    return state;
}

PB_FIELD(inNwInterfaceState, state, End, end, end);
PB_OPTIONAL(inNwInterfaceState, state, DisplayName, displayName, displayName, displayName);
PB_OPTIONAL(inNwInterfaceState, state, Status, status, status, IN_NW_INTERFACE_STATUS_OK( status ));
PB_GET(inNwInterfaceState, state, Flags, flags);

void inNwInterfaceStateSetFlags(Ref<InNwInterfaceState>* state, int64_t flags) {
    PB_EDIT( state ).flags = inNwInterfaceFlagsNormalize(flags);
}

// The names of these functions have the layer before the verb: inNwInterfaceStateLayer2SetMtu.
using inNwInterfaceStateLayer2___Record = InNwInterfaceState;
PB_OPTIONAL(inNwInterfaceStateLayer2, state, Mtu, mtu, mtu, mtu >= 0);
PB_OPTIONAL(inNwInterfaceStateLayer2, state, SpeedReceive, speedReceive, bitsPerSecond, bitsPerSecond >= 0);
PB_OPTIONAL(inNwInterfaceStateLayer2, state, SpeedTransmit, speedTransmit, bitsPerSecond, bitsPerSecond >= 0);

static const InNwInterfaceState& checked(InNwInterfaceState* state) {
    PB_CHECK( state );
    return *state;
}

New<PbVector> inNwInterfaceStateLayer2AddressesVector(InNwInterfaceState* state) {
    return checked(state).layer2Addresses.vector();
}

int64_t inNwInterfaceStateLayer2AddressesLength(InNwInterfaceState* state) {
    return checked(state).layer2Addresses.length();
}

New<InNwAddress> inNwInterfaceStateLayer2AddressAt(InNwInterfaceState* state, int64_t idx) {
    return checked(state).layer2Addresses.at(idx);
}

int inNwInterfaceStateLayer2HasAddress(InNwInterfaceState* state, InNwAddress* address) {
    return checked(state).layer2Addresses.has(address);
}

void inNwInterfaceStateLayer2SetAddress(Ref<InNwInterfaceState>* state, InNwAddress* address) {
    PB_EDIT( state ).layer2Addresses.add(address);
}

void inNwInterfaceStateLayer2DelAddress(Ref<InNwInterfaceState>* state, InNwAddress* address) {
    PB_EDIT( state ).layer2Addresses.remove(address);
}

New<PbVector> inNwInterfaceStateLayer3UnicastAddressesVector(InNwInterfaceState* state) {
    return checked(state).unicastAddresses.vector();
}

int64_t inNwInterfaceStateLayer3UnicastAddressesLength(InNwInterfaceState* state) {
    return checked(state).unicastAddresses.length();
}

New<InAddress> inNwInterfaceStateLayer3UnicastAddressAt(InNwInterfaceState* state, int64_t idx) {
    return checked(state).unicastAddresses.at(idx);
}

int inNwInterfaceStateLayer3HasUnicastAddress(InNwInterfaceState* state, InAddress* ina) {
    return checked(state).unicastAddresses.has(ina);
}

void inNwInterfaceStateLayer3SetUnicastAddress(Ref<InNwInterfaceState>* state, InAddress* ina) {
    PB_CHECK( inAddressIsUnicast( ina ) );
    PB_EDIT( state ).unicastAddresses.add(ina);
}

void inNwInterfaceStateLayer3DelUnicastAddress(Ref<InNwInterfaceState>* state, InAddress* ina) {
    PB_EDIT( state ).unicastAddresses.remove(ina);
}

New<PbVector> inNwInterfaceStateLayer3NetworksVector(InNwInterfaceState* state) {
    return checked(state).networks.vector();
}

int64_t inNwInterfaceStateLayer3NetworksLength(InNwInterfaceState* state) { return checked(state).networks.length(); }

New<InNetwork> inNwInterfaceStateLayer3NetworkAt(InNwInterfaceState* state, int64_t idx) {
    return checked(state).networks.at(idx);
}

int inNwInterfaceStateLayer3HasNetwork(InNwInterfaceState* state, InNetwork* network) {
    return checked(state).networks.has(network);
}

void inNwInterfaceStateLayer3SetNetwork(Ref<InNwInterfaceState>* state, InNetwork* network) {
    PB_EDIT( state ).networks.add(network);
}

void inNwInterfaceStateLayer3DelNetwork(Ref<InNwInterfaceState>* state, InNetwork* network) {
    PB_EDIT( state ).networks.remove(network);
}
