// What a network stack asks of all the host's interfaces together. Any thread may call.
#pragma once
#include "in/interface/in_nw_interface.h"
#include "in/stack/in_options.h"

extern "C" {
// Add asks for one wake-up when an interface comes or goes, or when one that is there now changes.
void in___NwUtilInterfacesUpdateAddSignalable(PbSignalable* signalable);
void in___NwUtilInterfacesUpdateDelSignalable(PbSignalable* signalable);

// Chooses among the host's addresses that fit the options: a global one before a link-local one before a loopback one,
// among equals the current address, else the lowest. The current address and primary interface may be null. The three
// results replace the caller's references and mean what they do in in_stack.h.
void in___NwUtilFindAddressAndInterface(InOptions* opt, InAddress* currentAddress,
                                        InNwInterface* currentPrimaryInterface, Ref<InAddress>* address,
                                        Ref<InNwInterface>* primaryInterface, Ref<PbVector>* interfacesVector);

// The addresses of all interfaces, each once, in ascending order.
New<PbVector> in___NwUtilGatherLayer3UnicastAddressesVector();
}
