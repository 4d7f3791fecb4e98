// What is known of an interface at one moment. It is a value: any thread may read it, and a setter copies a shared
// state first. What is not known is null or -1. A null argument, a negative number and an index outside its set end the
// process.
#pragma once
#include "in/address/in_network.h"
#include "in/interface/in_nw_address.h"
#include "in/interface/in_nw_interface_flags.h"
#include "in/interface/in_nw_interface_status.h"

struct PbVector;

extern "C" {
PB_TYPE(InNwInterfaceState, inNwInterfaceState, in, IN_NW_INTERFACE_STATE);
New<InNwInterfaceState> inNwInterfaceStateCreate();
New<InNwInterfaceState> inNwInterfaceStateCreateFrom(InNwInterfaceState* source);
New<PbStore> inNwInterfaceStateStore(InNwInterfaceState* state);
New<InNwInterfaceState> inNwInterfaceStateRestore(PbStore* store);  // skips what is invalid

// The interface is gone. This is its last state, and all else in it is as it was before.
int inNwInterfaceStateEnd(InNwInterfaceState* state);
void inNwInterfaceStateSetEnd(Ref<InNwInterfaceState>* state, int end);

New<PbString> inNwInterfaceStateDisplayName(InNwInterfaceState* state);
int inNwInterfaceStateHasDisplayName(InNwInterfaceState* state);
void inNwInterfaceStateSetDisplayName(Ref<InNwInterfaceState>* state, PbString* displayName);
void inNwInterfaceStateDelDisplayName(Ref<InNwInterfaceState>* state);

int64_t inNwInterfaceStateStatus(InNwInterfaceState* state);  // IN_NW_INTERFACE_STATUS_*
int inNwInterfaceStateHasStatus(InNwInterfaceState* state);
void inNwInterfaceStateSetStatus(Ref<InNwInterfaceState>* state, int64_t status);
void inNwInterfaceStateDelStatus(Ref<InNwInterfaceState>* state);

int64_t inNwInterfaceStateFlags(InNwInterfaceState* state);  // IN_NW_INTERFACE_FLAG_* bits
void inNwInterfaceStateSetFlags(Ref<InNwInterfaceState>* state, int64_t flags);

int64_t inNwInterfaceStateLayer2Mtu(InNwInterfaceState* state);  // bytes
int inNwInterfaceStateLayer2HasMtu(InNwInterfaceState* state);
void inNwInterfaceStateLayer2SetMtu(Ref<InNwInterfaceState>* state, int64_t mtu);
void inNwInterfaceStateLayer2DelMtu(Ref<InNwInterfaceState>* state);

int64_t inNwInterfaceStateLayer2SpeedReceive(InNwInterfaceState* state);
int inNwInterfaceStateLayer2HasSpeedReceive(InNwInterfaceState* state);
void inNwInterfaceStateLayer2SetSpeedReceive(Ref<InNwInterfaceState>* state, int64_t bitsPerSecond);
void inNwInterfaceStateLayer2DelSpeedReceive(Ref<InNwInterfaceState>* state);

int64_t inNwInterfaceStateLayer2SpeedTransmit(InNwInterfaceState* state);
int inNwInterfaceStateLayer2HasSpeedTransmit(InNwInterfaceState* state);
void inNwInterfaceStateLayer2SetSpeedTransmit(Ref<InNwInterfaceState>* state, int64_t bitsPerSecond);
void inNwInterfaceStateLayer2DelSpeedTransmit(Ref<InNwInterfaceState>* state);

// Three sets follow. Each holds a value once and lists its values in ascending order.
New<PbVector> inNwInterfaceStateLayer2AddressesVector(InNwInterfaceState* state);
int64_t inNwInterfaceStateLayer2AddressesLength(InNwInterfaceState* state);
New<InNwAddress> inNwInterfaceStateLayer2AddressAt(InNwInterfaceState* state, int64_t idx);
int inNwInterfaceStateLayer2HasAddress(InNwInterfaceState* state, InNwAddress* address);
void inNwInterfaceStateLayer2SetAddress(Ref<InNwInterfaceState>* state, InNwAddress* address);
void inNwInterfaceStateLayer2DelAddress(Ref<InNwInterfaceState>* state, InNwAddress* address);

// Setting an address that is not unicast ends the process.
New<PbVector> inNwInterfaceStateLayer3UnicastAddressesVector(InNwInterfaceState* state);
int64_t inNwInterfaceStateLayer3UnicastAddressesLength(InNwInterfaceState* state);
New<InAddress> inNwInterfaceStateLayer3UnicastAddressAt(InNwInterfaceState* state, int64_t idx);
int inNwInterfaceStateLayer3HasUnicastAddress(InNwInterfaceState* state, InAddress* ina);
void inNwInterfaceStateLayer3SetUnicastAddress(Ref<InNwInterfaceState>* state, InAddress* ina);
void inNwInterfaceStateLayer3DelUnicastAddress(Ref<InNwInterfaceState>* state, InAddress* ina);

New<PbVector> inNwInterfaceStateLayer3NetworksVector(InNwInterfaceState* state);
int64_t inNwInterfaceStateLayer3NetworksLength(InNwInterfaceState* state);
New<InNetwork> inNwInterfaceStateLayer3NetworkAt(InNwInterfaceState* state, int64_t idx);
int inNwInterfaceStateLayer3HasNetwork(InNwInterfaceState* state, InNetwork* network);
void inNwInterfaceStateLayer3SetNetwork(Ref<InNwInterfaceState>* state, InNetwork* network);
void inNwInterfaceStateLayer3DelNetwork(Ref<InNwInterfaceState>* state, InNetwork* network);
}
