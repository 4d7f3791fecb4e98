// The outcomes of mapping a local address. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_MAP_STATIC_MAP_RESULT_MAPPED = 0;
constexpr int64_t IN_MAP_STATIC_MAP_RESULT_ERROR_HOST = 1;                // the options name no host
constexpr int64_t IN_MAP_STATIC_MAP_RESULT_ERROR_DNS = 2;                 // the lookup of the host failed
constexpr int64_t IN_MAP_STATIC_MAP_RESULT_ERROR_IN_ADDRESS_VERSION = 3;  // the host has no address of that version
constexpr int64_t IN_MAP_STATIC_MAP_RESULT_ERROR_PORT = 4;                // no port mapping holds the local port

constexpr bool IN_MAP_STATIC_MAP_RESULT_OK(int64_t mr) {
    return mr >= IN_MAP_STATIC_MAP_RESULT_MAPPED && mr <= IN_MAP_STATIC_MAP_RESULT_ERROR_PORT;
}

extern "C" {
void in___MapStaticMapResultStartup();
void in___MapStaticMapResultShutdown();

int64_t inMapStaticMapResultFromString(PbString* pbs);   // -1 for a text that names no result
New<PbString> inMapStaticMapResultToString(int64_t mr);  // an invalid result ends the process
}
