// The versions of the Internet Protocol. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_ADDRESS_VERSION_4 = 0;
constexpr int64_t IN_ADDRESS_VERSION_6 = 1;

constexpr bool IN_ADDRESS_VERSION_OK(int64_t version) {
    return version == IN_ADDRESS_VERSION_4 || version == IN_ADDRESS_VERSION_6;
}

extern "C" {
void in___AddressVersionStartup();
void in___AddressVersionShutdown();

int64_t inAddressVersionFromString(PbString* pbs);        // -1 for a text that names no version
New<PbString> inAddressVersionToString(int64_t version);  // an invalid version ends the process
}
