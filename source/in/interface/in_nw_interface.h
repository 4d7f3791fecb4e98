// One of the host's network interfaces. Its state is read every five seconds, by the list in in_nw_interfaces.h. When
// the interface is gone, a last state with "end" is published; if its name comes back, the list gets a new object.
//
// Any thread may call. A null argument ends the process, unless it is optional.
#pragma once
#include <optional>
#include "in/interface/in_nw_interface_state.h"

struct PbSignalable;
struct TrAnchor;

namespace in::kernel {
struct Reading;
}

extern "C" {
PB_TYPE(InNwInterface, inNwInterface, in, IN_NW_INTERFACE);
void inNwInterfaceTraceCompleteAnchor(InNwInterface* nwi, TrAnchor* anchor);
New<PbString> inNwInterfaceIdentifier(InNwInterface* nwi);  // the kernel's name, such as "eth0"

New<InNwInterfaceState> inNwInterfaceState(InNwInterface* nwi);  // the last one read: it never waits for the kernel
// Add asks for one wake-up when the state changes. Register first, then read.
void inNwInterfaceUpdateAddSignalable(InNwInterface* nwi, PbSignalable* signalable);
void inNwInterfaceUpdateDelSignalable(InNwInterface* nwi, PbSignalable* signalable);

// Stores the kernel's index, the scope id of link-local addresses, or -1 on failure. index may be null.
int in___NwInterfaceTryResolveInterfaceIndex(InNwInterface* nwi, int64_t* index);

// Changes wait for the kernel, which may take seconds. They return false when it refuses, and for an interface that has
// ended. They need the capability CAP_NET_ADMIN.

// The state shows the new status only after the next poll. An invalid status ends the process.
int in___NwInterfaceTrySetStatus(InNwInterface* nwi, int64_t status);
// The state shows these changes at once. A new IPv4 address is announced by ARP, which takes 10 ms and CAP_NET_RAW. A
// network that does not contain the address ends the process. Deleting an address that is not there succeeds.
int in___NwInterfaceTrySetLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress, InNetwork* optionalInNetwork);
int in___NwInterfaceTryDelLayer3UnicastAddress(InNwInterface* nwi, InAddress* inAddress);

// For the list of interfaces. An implementation has an empty state until its first poll. Poll publishes what the kernel
// tells; without a reading, the addresses stay as they are. SetEnd publishes the last state. canSetStatus must be true.
PB_TYPE(InNwInterfaceImp, in___NwInterfaceImp, in, IN___NW_INTERFACE_IMP);
New<InNwInterfaceImp> in___NwInterfaceImpCreate(PbString* identifier, int canSetStatus, TrAnchor* optionalAnchor);
void in___NwInterfaceImpPoll(InNwInterfaceImp* imp, const std::optional<in::kernel::Reading>& optionalReading);
void in___NwInterfaceImpSetEnd(InNwInterfaceImp* imp);
New<InNwInterface> in___NwInterfaceCreate(InNwInterfaceImp* imp);
}
