// Whether an interface is switched on. This is the administrator's switch and says nothing about the cable. Any thread
// may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_NW_INTERFACE_STATUS_DOWN = 0;
constexpr int64_t IN_NW_INTERFACE_STATUS_UP = 1;

constexpr bool IN_NW_INTERFACE_STATUS_OK(int64_t status) {
    return status == IN_NW_INTERFACE_STATUS_DOWN || status == IN_NW_INTERFACE_STATUS_UP;
}

extern "C" {
void in___NwInterfaceStatusStartup();
void in___NwInterfaceStatusShutdown();

int64_t inNwInterfaceStatusFromString(PbString* pbs);       // -1 for a text that names no status
New<PbString> inNwInterfaceStatusToString(int64_t status);  // an invalid status ends the process
}
