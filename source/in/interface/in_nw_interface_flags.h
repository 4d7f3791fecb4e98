// The flags in the state of an interface. On Linux, no interface has any. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_NW_INTERFACE_FLAG_CANNOT_SET_STATUS = 1;
constexpr int64_t IN_NW_INTERFACE_FLAG_HIDE = 2;

extern "C" {
void in___NwInterfaceFlagsStartup();
void in___NwInterfaceFlagsShutdown();

// All three drop unknown bits and names. The text is the names joined by "|".
int64_t inNwInterfaceFlagsNormalize(int64_t flags);
int64_t inNwInterfaceFlagsFromString(PbString* pbs);
New<PbString> inNwInterfaceFlagsToString(int64_t flags);
}
