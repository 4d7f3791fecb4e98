// Which of the system's process domains runs a process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t { PB_PROCESS_PRIORITY_LOW, PB_PROCESS_PRIORITY_HIGH };

constexpr bool PB_PROCESS_PRIORITY_OK(int64_t priority) {
    return priority == PB_PROCESS_PRIORITY_LOW || priority == PB_PROCESS_PRIORITY_HIGH;
}

extern "C" {
int64_t pbProcessPriorityFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbProcessPriorityToString(int64_t priority);
void pb___ProcessPriorityStartup();
void pb___ProcessPriorityShutdown();
}
