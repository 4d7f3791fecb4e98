// The list of the host's network interfaces. It is complete when the module has started, is read again every five
// seconds, and is empty once the module stops. Any thread may call, and no function waits for the kernel.
#pragma once
#include "in/interface/in_nw_interface.h"

struct PbProcessDomain;

extern "C" {
void in___NwInterfacesStartup();
void in___NwInterfacesShutdown();
void in___NwInterfacesShutdownWait();

New<PbVector> inNwInterfacesVector();                                          // in the order of their identifiers
New<InNwInterface> inNwInterfacesInterfaceByIdentifier(PbString* identifier);  // null when there is none

// Add asks for one wake-up when an interface comes or goes. Register first, then read.
void inNwInterfacesUpdateAddSignalable(PbSignalable* signalable);
void inNwInterfacesUpdateDelSignalable(PbSignalable* signalable);

// Where processes run that ask or change interfaces, which may wait for the kernel for seconds.
New<PbProcessDomain> in___NwInterfacesProcessDomain();
}
