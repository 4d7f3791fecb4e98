// One of the host's network interfaces. It asks the kernel for its state every five seconds. When the interface is
// gone, a last state with "end" is published; if its name comes back, the list in in_nw_interfaces.h gets a new object.
//
// Any thread may call. A null argument ends the process, unless it is optional.
#pragma once
#include "in/interface/in_nw_interface_state.h"

struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(InNwInterface, inNwInterface, in, IN_NW_INTERFACE);
void inNwInterfaceTraceCompleteAnchor(InNwInterface* nwi, TrAnchor* anchor);
New<PbString> inNwInterfaceIdentifier(InNwInterface* nwi);  // the kernel's name, such as "eth0"

New<InNwInterfaceState> inNwInterfaceState(InNwInterface* nwi);  // the last one read: it never waits for the kernel
// Add asks for one wake-up when the state changes. Register first, then read.
void inNwInterfaceUpdateAddSignalable(InNwInterface* nwi, PbSignalable* signalable);
void inNwInterfaceUpdateDelSignalable(InNwInterface* nwi, PbSignalable* signalable);

// The next four wait for the kernel. They return false when it refuses, and for an interface that has ended. Changes
// need the capability CAP_NET_ADMIN.

// Stores the kernel's index, the scope id of link-local addresses, or -1 on failure. index may be null.
int in___NwInterfaceTryResolveInterfaceIndex(InNwInterface* nwi, int64_t* index);
// The state shows the new status only after the next poll. An invalid status ends the process.
int in___NwInterfaceTrySetStatus(InNwInterface* nwi, int64_t status);
// The state shows these changes at once. A new IPv4 address is announced by ARP, which takes 10 ms and CAP_NET_RAW. A
// network that does not contain the address ends the process. Deleting an address that is not there succeeds.
int in___NwInterfaceTrySetLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress, InNetwork* optionalInNetwork);
int in___NwInterfaceTryDelLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress);

// For the list of interfaces. An implementation has its first state when it is created, and polls until its handle is
// freed or SetEnd is called, which publishes the last state a moment later. canSetStatus must be true.
PB_TYPE(InNwInterfaceImp, in___NwInterfaceImp, in, IN___NW_INTERFACE_IMP);
New<InNwInterfaceImp> in___NwInterfaceImpCreate(PbString* identifier, int canSetStatus, TrAnchor* optionalAnchor);
void in___NwInterfaceImpSetEnd(InNwInterfaceImp* imp);
New<InNwInterface> in___NwInterfaceCreate(InNwInterfaceImp* imp);
}
