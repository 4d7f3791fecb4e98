// What an interface stack tells of itself: the interface that it manages. Any thread may read it, and a setter copies a
// shared state first. States are compared by identity. A null argument ends the process.
#pragma once
#include "in/interface/in_nw_interface.h"

extern "C" {
PB_TYPE(InNwStackState, inNwStackState, in, IN_NW_STACK_STATE);
New<InNwStackState> inNwStackStateCreate();
New<InNwStackState> inNwStackStateCreateFrom(InNwStackState* source);

New<InNwInterface> inNwStackStateInterface(InNwStackState* state);  // null while the host has none of that name
int inNwStackStateHasInterface(InNwStackState* state);
void inNwStackStateSetInterface(Ref<InNwStackState>* state, InNwInterface* nwi);
void inNwStackStateDelInterface(Ref<InNwStackState>* state);
}
