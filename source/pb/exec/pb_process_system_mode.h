// What the system's process domains are sized for: a server if the runtime was started with PB_RUNTIME_FLAG_SERVER,
// otherwise a tool. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t { PB_PROCESS_SYSTEM_MODE_TOOL, PB_PROCESS_SYSTEM_MODE_SERVER };

constexpr bool PB_PROCESS_SYSTEM_MODE_OK(int64_t mode) {
    return mode == PB_PROCESS_SYSTEM_MODE_TOOL || mode == PB_PROCESS_SYSTEM_MODE_SERVER;
}

extern "C" {
int64_t pbProcessSystemModeFromString(PbString* pbs);     // -1 for an unknown name
New<PbString> pbProcessSystemModeToString(int64_t mode);  // an invalid one aborts the program
void pb___ProcessSystemModeStartup();
void pb___ProcessSystemModeShutdown();
}
