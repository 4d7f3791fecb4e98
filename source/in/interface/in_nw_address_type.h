// The kinds of layer-2 addresses. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_NW_ADDRESS_TYPE_MAC = 0;

constexpr bool IN_NW_ADDRESS_TYPE_OK(int64_t at) { return at == IN_NW_ADDRESS_TYPE_MAC; }

extern "C" {
void in___NwAddressTypeStartup();
void in___NwAddressTypeShutdown();

int64_t inNwAddressTypeFromString(PbString* pbs);   // -1 for a text that names no type
New<PbString> inNwAddressTypeToString(int64_t at);  // an invalid type ends the process
}
