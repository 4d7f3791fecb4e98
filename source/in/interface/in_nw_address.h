// A layer-2 address of an interface, so far always a MAC address. It is a value that any thread may read. A null
// argument ends the process.
#pragma once
#include "in/interface/in_nw_address_type.h"
#include "in/interface/in_nw_mac_address.h"

struct PbStore;

extern "C" {
PB_TYPE(InNwAddress, inNwAddress, in, IN_NW_ADDRESS);
New<InNwAddress> inNwAddressCreateMac(InNwMacAddress* mac);
New<PbStore> inNwAddressStore(InNwAddress* address);
New<InNwAddress> inNwAddressTryRestore(PbStore* store);  // null without a valid type and MAC address

int64_t inNwAddressType(InNwAddress* address);
New<InNwMacAddress> inNwAddressMac(InNwAddress* address);
int inNwAddressHasMac(InNwAddress* address);
}
