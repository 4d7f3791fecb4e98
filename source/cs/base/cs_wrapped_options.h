// What a wrapped object keeps: the sort and the configuration of the object that it stands for, and why it does.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/base/cs_wrapped_mode.h"

struct PbStore;

extern "C" {
PB_TYPE(CsWrappedOptions, csWrappedOptions, cs, CS_WRAPPED_OPTIONS);

// The new options have no sort name, the mode CS_WRAPPED_MODE_FALLBACK and an empty configuration. Restore keeps these
// defaults for members that are missing or invalid.
New<CsWrappedOptions> csWrappedOptionsCreate();
New<CsWrappedOptions> csWrappedOptionsCreateFrom(CsWrappedOptions* source);
New<PbStore> csWrappedOptionsStore(CsWrappedOptions* opt);
New<CsWrappedOptions> csWrappedOptionsRestore(PbStore* store);

// Null if there is none. Setting a name that is not an upper-case name ends the process.
New<PbString> csWrappedOptionsSortName(CsWrappedOptions* opt);
int csWrappedOptionsHasSortName(CsWrappedOptions* opt);
void csWrappedOptionsSetSortName(Ref<CsWrappedOptions>* opt, PbString* sortName);
void csWrappedOptionsDelSortName(Ref<CsWrappedOptions>* opt);

// One of CS_WRAPPED_MODE_*; setting another number ends the process.
int64_t csWrappedOptionsMode(CsWrappedOptions* opt);
void csWrappedOptionsSetMode(Ref<CsWrappedOptions>* opt, int64_t mode);

New<PbStore> csWrappedOptionsConfig(CsWrappedOptions* opt);
void csWrappedOptionsSetConfig(Ref<CsWrappedOptions>* opt, PbStore* config);
}
