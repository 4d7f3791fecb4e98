// The settings of an interface stack: what it does to which interface, and under which condition. It is a value: any
// thread may read it, and a setter copies shared options first. By default the status is false and all else is absent,
// which reads as null. A null argument ends the process.
#pragma once
#include "in/address/in_network.h"

struct CsCondition;
struct PbStore;

extern "C" {
PB_TYPE(InNwOptions, inNwOptions, in, IN_NW_OPTIONS);
New<InNwOptions> inNwOptionsCreate();
New<InNwOptions> inNwOptionsCreateFrom(InNwOptions* source);
New<PbStore> inNwOptionsStore(InNwOptions* opt);
New<InNwOptions> inNwOptionsRestore(PbStore* store);  // a setting that is missing or invalid keeps its default

New<PbString> inNwOptionsInterfaceIdentifier(InNwOptions* opt);  // such as "eth0"
int inNwOptionsHasInterfaceIdentifier(InNwOptions* opt);
void inNwOptionsSetInterfaceIdentifier(Ref<InNwOptions>* opt, PbString* identifier);
void inNwOptionsDelInterfaceIdentifier(Ref<InNwOptions>* opt);

// A condition that is given directly goes before one that is named, and is not stored. With neither, the settings
// always apply. A name that no configured condition has counts as false; an invalid name ends the process.
New<CsCondition> inNwOptionsCsCondition(InNwOptions* opt);
int inNwOptionsHasCsCondition(InNwOptions* opt);
void inNwOptionsSetCsCondition(Ref<InNwOptions>* opt, CsCondition* condition);
void inNwOptionsDelCsCondition(Ref<InNwOptions>* opt);
New<PbString> inNwOptionsCsConditionName(InNwOptions* opt);
int inNwOptionsHasCsConditionName(InNwOptions* opt);
void inNwOptionsSetCsConditionName(Ref<InNwOptions>* opt, PbString* conditionName);
void inNwOptionsDelCsConditionName(Ref<InNwOptions>* opt);

// Whether the interface is brought up while the condition holds, and down otherwise, even if it was up before.
int inNwOptionsStatus(InNwOptions* opt);
void inNwOptionsSetStatus(Ref<InNwOptions>* opt, int status);

// The address that the interface has while the condition holds.
New<InAddress> inNwOptionsLayer3UnicastAddress(InNwOptions* opt);
int inNwOptionsHasLayer3UnicastAddress(InNwOptions* opt);
void inNwOptionsSetLayer3UnicastAddress(Ref<InNwOptions>* opt, InAddress* address);
void inNwOptionsDelLayer3UnicastAddress(Ref<InNwOptions>* opt);

// Gives the address its prefix length. With a network that does not contain it, the address is not set.
New<InNetwork> inNwOptionsLayer3Network(InNwOptions* opt);
int inNwOptionsHasLayer3Network(InNwOptions* opt);
void inNwOptionsSetLayer3Network(Ref<InNwOptions>* opt, InNetwork* network);
void inNwOptionsDelLayer3Network(Ref<InNwOptions>* opt);
}
