// What a wrapped object keeps: the sort and the configuration of the object that it stands for, and why it does.
#pragma once
#include "cs/base/cs_wrapped_mode.h"

struct PbStore;

extern "C" {
PB_TYPE(CsWrappedOptions, csWrappedOptions, cs, CS_WRAPPED_OPTIONS);
New<CsWrappedOptions> csWrappedOptionsCreate();
New<CsWrappedOptions> csWrappedOptionsCreateFrom(CsWrappedOptions* source);
New<PbStore> csWrappedOptionsStore(CsWrappedOptions* opt);
New<CsWrappedOptions> csWrappedOptionsRestore(PbStore* store);

New<PbString> csWrappedOptionsSortName(CsWrappedOptions* opt);
int csWrappedOptionsHasSortName(CsWrappedOptions* opt);
void csWrappedOptionsSetSortName(CsWrappedOptions** opt, PbString* sortName);
void csWrappedOptionsDelSortName(CsWrappedOptions** opt);
int64_t csWrappedOptionsMode(CsWrappedOptions* opt);
void csWrappedOptionsSetMode(CsWrappedOptions** opt, int64_t mode);
New<PbStore> csWrappedOptionsConfig(CsWrappedOptions* opt);
void csWrappedOptionsSetConfig(CsWrappedOptions** opt, PbStore* config);
}
