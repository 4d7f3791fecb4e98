// A range of IP addresses, written "10.0.0.0/8", or a single address without a prefix length. It is a value: any thread
// may read it, and the setter copies a shared network first. Networks are ordered by address, then by prefix length. A
// null argument ends the process.
#pragma once
#include "in/address/in_address.h"

extern "C" {
PB_TYPE(InNetwork, inNetwork, in, IN_NETWORK);

// A prefix length of -1 means none; with any other, the bits of the address beyond it are cleared. One below -1 or
// above the address's number of bits ends the process.
New<InNetwork> inNetworkCreate(InAddress* address, int64_t optionalPrefixLength);
void inNetworkSetAddressAndPrefixLength(Ref<InNetwork>* network, InAddress* address, int64_t optionalPrefixLength);
New<InNetwork> inNetworkCreateFrom(InNetwork* source);
New<InNetwork> inNetworkTryCreateFromString(PbString* pbs);  // null for a text that is no network

New<InAddress> inNetworkAddress(InNetwork* network);
int inNetworkHasPrefixLength(InNetwork* network);
int64_t inNetworkPrefixLength(InNetwork* network);  // -1 when it has none

// A network with prefix length 0 contains every address, of either version.
int inNetworkContainsAddress(InNetwork* network, InAddress* address);
int inNetworkContainsNetwork(InNetwork* network, InNetwork* other);
}
