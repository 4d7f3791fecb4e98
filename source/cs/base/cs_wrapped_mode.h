// Why an object is wrapped: because it can't be created, or because it is switched off, everywhere or on this system.
// Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t CS_WRAPPED_MODE_FALLBACK = 0;
constexpr int64_t CS_WRAPPED_MODE_DISABLED = 1;
constexpr int64_t CS_WRAPPED_MODE_DISABLED_HERE = 2;

constexpr bool CS_WRAPPED_MODE_OK(int64_t mode) { return mode >= 0 && mode <= CS_WRAPPED_MODE_DISABLED_HERE; }

extern "C" {
void cs___WrappedModeStartup();
void cs___WrappedModeShutdown();

// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t csWrappedModeFromString(PbString* pbs);
New<PbString> csWrappedModeToString(int64_t mode);
}
