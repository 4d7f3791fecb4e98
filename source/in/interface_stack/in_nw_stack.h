// An interface stack, the configurable sort IN_NW_STACK. While its condition holds it keeps one of the host's
// interfaces up and gives it an address. It undoes both when the condition ends, and a moment after it is freed. When
// its options change, it undoes what the new ones don't want. A condition that is false or missing counts only when new
// options are a second old.
//
// A change that fails is traced and tried again after 100 ms, then at doubling intervals up to five minutes.
//
// Any thread may call. A null argument ends the process, unless it is optional.
#pragma once
#include "in/interface_stack/in_nw_options.h"
#include "in/interface_stack/in_nw_stack_state.h"

extern "C" {
void in___NwStackCsStartup();
void in___NwStackCsShutdown();

PB_TYPE(InNwStack, inNwStack, in, IN_NW_STACK);
PB_TYPE(InNwStackImp, in___NwStackImp, in, IN___NW_STACK_IMP);

// Options without a condition are applied before this returns, which waits for the kernel.
New<InNwStack> inNwStackCreate(InNwOptions* opt, TrAnchor* optionalAnchor);
void inNwStackTraceCompleteAnchor(InNwStack* stack, TrAnchor* anchor);

New<InNwOptions> inNwStackOptions(InNwStack* stack);
void inNwStackSetOptions(InNwStack* stack, InNwOptions* opt);  // they are applied a moment later

New<InNwStackState> inNwStackState(InNwStack* stack);
// Add asks for one wake-up when the stack has acted on other options or another interface. Register first, then read.
void inNwStackUpdateAddSignalable(InNwStack* stack, PbSignalable* signalable);
void inNwStackUpdateDelSignalable(InNwStack* stack, PbSignalable* signalable);
}
