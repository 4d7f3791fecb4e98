// Stands for an object of another sort that can't be created or is switched off, so that its configuration is not lost.
#pragma once
#include "cs/base/cs_wrapped_options.h"

extern "C" {
PB_TYPE(CsWrapped, csWrapped, cs, CS_WRAPPED);
New<CsWrapped> csWrappedCreate(CsWrappedOptions* opt);
New<CsWrappedOptions> csWrappedOptions(CsWrapped* wrapped);
void csWrappedSetOptions(CsWrapped* wrapped, CsWrappedOptions* opt);

void cs___WrappedCsStartup();
void cs___WrappedCsShutdown();
}
