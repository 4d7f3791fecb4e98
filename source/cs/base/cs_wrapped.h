// Stands for an object of another sort that can't be created or is switched off, so that its configuration is not lost.
// Any thread may call.
//
// Asked for its configuration without private data, a wrapper shows what the backend of the other sort leaves of the
// wrapped settings, and none of them if that sort has no backend.
#pragma once
#include "cs/base/cs_wrapped_options.h"

extern "C" {
PB_TYPE(CsWrapped, csWrapped, cs, CS_WRAPPED);
New<CsWrapped> csWrappedCreate(CsWrappedOptions* opt);
New<CsWrappedOptions> csWrappedOptions(CsWrapped* wrapped);
void csWrappedSetOptions(CsWrapped* wrapped, CsWrappedOptions* opt);

// These register the sort as configurable, and take that back.
void cs___WrappedCsStartup();
void cs___WrappedCsShutdown();
}
